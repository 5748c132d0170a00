import type { ReactNode } from 'react';
import {
  FloatingHelpPanel,
  GuideStrip,
  GuideTourOverlay,
  useFloatingLiveGuide,
} from '../../guides/index';
import { useLive, useLiveState } from '../live/live-context';
import { closePanel } from '../live/panels';
import { TitleBar } from './title-bar';

/**
 * The title bar, and what its help button leads to: the panel, and the guide as a tour or as a strip.
 * The children are the bars above that strip.
 */
export function GuidedTop({ children }: { children: ReactNode }) {
  const live = useLive();
  const { run, mode, resume } = useFloatingLiveGuide({
    interviewId: useLiveState(({ interviewId }) => interviewId),
    covered: useLiveState(({ panel, privacyItem, endQuestion }) =>
      Boolean(panel || privacyItem || endQuestion),
    ),
    typing: useLiveState(({ manualInput }) => manualInput.trim() !== ''),
    expired: useLiveState(({ interviewState }) => interviewState === 'expired'),
  });
  return (
    <>
      <TitleBar guideWaits={run.hasUnfinished && !run.open} />
      {children}
      {mode === 'strip' ? <GuideStrip run={run} /> : <GuideTourOverlay run={run} />}
      <FloatingHelpPanel
        open={useLiveState(({ panel }) => panel === 'help')}
        via={useLiveState(({ helpVia }) => helpVia)}
        liveRun={run}
        onClose={() => closePanel(live)}
        onResumeGuide={() => {
          closePanel(live);
          resume();
        }}
      />
    </>
  );
}
