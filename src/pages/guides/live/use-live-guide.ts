/*
 * Ties the floating window's guide to what goes on in the interview. A covered or hidden window
 * pauses the run, which goes on when the window is free again; happenings from the core, typing
 * and expiry interrupt it. The size of the window decides the mode, which is returned for the
 * caller and also fed into the facts that choose the steps. Starting is left to the caller,
 * through the returned resume or the run itself.
 */
import { useEffect, useSyncExternalStore } from 'react';
import { occasionKey } from '#shared/guides/occasion';
import { GUIDE_IDS } from '#shared/guides/registry';
import { floatingGuideMode, type InterviewHappening, interruptCause } from '#shared/guides/tour';
import { core } from '../../frame/bridge';
import { followWindowSize } from '../../frame/dom-events';
import { isWindowHidden } from '../../frame/window-visibility';
import { useGuide } from '../use-guide';

interface FloatingFacts {
  interviewId: string;
  /** Settings, help, the privacy panel or the question before the end lie over the window. */
  covered: boolean;
  /** The field for a question holds some text. */
  typing: boolean;
  expired: boolean;
}

/** The guide over the floating window's own controls. It never starts by itself, and gives way at once. */
export function useFloatingLiveGuide({ interviewId, covered, typing, expired }: FloatingFacts) {
  // The snapshot is the mode and not the size, so a resize re-renders only when it crosses from
  // one mode into another.
  const mode = useSyncExternalStore(followWindowSize, () =>
    floatingGuideMode(innerWidth, innerHeight),
  );
  const isVisible = useSyncExternalStore(followVisibility, () => !isWindowHidden());
  const run = useGuide({
    guideId: GUIDE_IDS.floatingLive,
    occasionKey: occasionKey.interview(interviewId),
    facts: { wideWindow: mode === 'full' },
  });
  const { open, paused, setPaused, interrupt, close } = run;

  const mustPause = covered || !isVisible;
  useEffect(() => {
    // Covered and open: pause. Free and paused: go on. In the other cases nothing is called, so a
    // closed run isn't touched and the effect settles after one change.
    if (mustPause ? open : paused) setPaused(mustPause);
  }, [mustPause, open, paused, setPaused]);

  useEffect(
    () =>
      followInterview((happening) => {
        // Not each happening has a cause; those without one leave the run as it is.
        const cause = interruptCause(happening);
        if (cause) interrupt(cause);
      }),
    [interrupt],
  );
  useEffect(() => {
    if (typing) interrupt('typing');
  }, [typing, interrupt]);
  useEffect(() => {
    if (expired) interrupt('expired');
  }, [expired, interrupt]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a run belongs to one interview
  useEffect(() => close, [interviewId, close]);

  return { run, mode, resume: () => run.start({ resume: true }) };
}

/**
 * Subscribes to the core's events and reports them in one common form. The returned function ends
 * all the subscriptions, which the effect needs for its cleanup.
 */
function followInterview(tell: (happening: InterviewHappening) => void): () => void {
  const ends = [
    core().on('question:new', () => tell({ type: 'question' })),
    core().on('stt:transcript', (event) => {
      // Lets through finished sentences with some text in them. Partial results and blank
      // sentences, such as one of two spaces, don't disturb the guide.
      if (event.type !== 'sentence' || !event.sentence.text.trim()) return;
      tell({ type: 'stt-final', speaker: event.speaker });
    }),
    core().on('stt:error', () => tell({ type: 'stt-error' })),
    core().on('screenshot:countdown', () => tell({ type: 'countdown' })),
    core().on('screenshot:captured', () => tell({ type: 'screenshot' })),
    core().on('shortcut:toggle-pause', () => tell({ type: 'shortcut' })),
    core().on('shortcut:mark-question', () => tell({ type: 'shortcut' })),
  ];
  return () => {
    for (const end of ends) end();
  };
}

function followVisibility(onChange: () => void): () => void {
  document.addEventListener('visibilitychange', onChange);
  return () => document.removeEventListener('visibilitychange', onChange);
}
