import { useRef, useState } from 'react';
import { create } from 'zustand';
import { type AttemptOutcome, nextAttemptIndex, occasionKey } from '#shared/guides/occasion';
import { GUIDE_IDS } from '#shared/guides/registry';
import { core } from '../../frame/bridge';
import { useGuideEnv } from '../guide-env';
import { useGuide } from '../use-guide';
import { GuidePreviewDialog } from './preview-dialog';

/** How often an interview was to be started since the page was loaded. */
const useAttempts = create(() => ({ index: 0 }));

/** The look at the floating window for whoever asks for it. */
export function useManualPreview() {
  const occasion = occasionKey.manual(useGuideEnv().bootId);
  const run = useGuide({ guideId: GUIDE_IDS.floatingPreview, occasionKey: occasion });
  const [note, setNote] = useState<string>();
  return {
    open(manualNote?: string): void {
      setNote(manualNote);
      run.start({ manual: true });
    },
    dialog: (
      <GuidePreviewDialog
        run={run}
        mode="manual"
        manualNote={note}
        onStart={() => run.complete()}
        onCancel={() => run.skip('close')}
      />
    ),
  };
}

/** Gives whether the interview has started. */
type Launch = () => Promise<boolean>;

/** The look at the floating window just before an interview, once for each attempt to start one. */
export function useFloatingPreviewGate() {
  const occasion = occasionKey.attempt(useGuideEnv().bootId, useAttempts().index);
  const run = useGuide({ guideId: GUIDE_IDS.floatingPreview, occasionKey: occasion });
  // Two presses can come before the next render, and a dialog that fades out still takes clicks.
  const held = useRef<Launch | 'launching'>(undefined);

  function endAttempt(outcome: AttemptOutcome): void {
    held.current = undefined;
    useAttempts.setState(({ index }) => ({ index: nextAttemptIndex(index, outcome) }));
  }

  async function goOn(launch: Launch): Promise<void> {
    held.current = 'launching';
    endAttempt((await launch().catch(() => false)) ? 'started' : 'failed');
  }

  const answer = (act: (launch: Launch) => void) => (): void => {
    if (typeof held.current === 'function') act(held.current);
  };

  return {
    isOpen: run.open,
    request(launch: Launch, { eligible }: { eligible: boolean }): void {
      if (held.current) return;
      if (eligible && run.start()) {
        held.current = launch;
        // The start waits for whoever has pressed, and who may be in the meeting by now.
        core().send('window:show');
      } else void goOn(launch);
    },
    dialog: (
      <GuidePreviewDialog
        run={run}
        mode="launch"
        onStart={answer((launch) => {
          if (run.isLast) run.complete();
          else run.skip('button');
          void goOn(launch);
        })}
        onDontRemind={answer((launch) => {
          run.dontRemind('bubble');
          void goOn(launch);
        })}
        onCancel={answer(() => {
          run.skip('close');
          endAttempt('cancelled');
        })}
      />
    ),
  };
}
