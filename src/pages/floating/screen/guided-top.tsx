import {
  FloatingHelpPanel,
  GuideStrip,
  GuideTourOverlay,
  useFloatingLiveGuide,
} from '../../guides/index';
import { useLive, useLiveState } from '../live/live-context';
import { closePanel } from '../live/panels';
import { TitleBar } from './title-bar';

/** The title bar, and what its help button leads to: the panel, and the guide as a strip or a tour. */
export function GuidedTop() {
  const live = useLive();
  const { run, mode, resume } = useFloatingLiveGuide({
    interviewId: useLiveState(({ interviewId }) => interviewId),
    covered: useLiveState(({ panel, privacyItem, endQuestion, expiry }) =>
      Boolean(panel || privacyItem || (endQuestion && !expiry)),
    ),
    typing: useLiveState(({ manualInput }) => manualInput.trim() !== ''),
    expired: useLiveState(({ expiry }) => expiry !== undefined),
  });
  return (
    <>
      <TitleBar guideWaits={run.hasUnfinished && !run.open} />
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
