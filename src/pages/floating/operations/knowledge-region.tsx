/*
 * Shows, for the current interview, the slot for recovering operations and the two screenshot
 * panels. The retry panel is given the saved answer of the current round as its target.
 */
import { useShallow } from 'zustand/shallow';
import { PerSignIn } from '../../frame/session/per-sign-in';
import { OperationRecoverySlot } from '../../knowledge/index';
import { useLiveState } from '../live/live-context';
import { currentRound, type LiveState, savedAnswerOf } from '../live/state';
import { ScreenshotRetryPanel } from './retry-panel';
import { KnowledgeScreenshotPanel } from './screenshot-panel';
import './knowledge-region.css';

/** What waits for the user in an interview with knowledge. With nothing to show it takes no room. */
export function KnowledgeRegion() {
  const interviewId = useLiveState((state) => state.interviewId);
  // The selector builds a new object on each call; comparing its fields spares a render when they
  // are the same.
  const target = useLiveState(useShallow(retryTarget));
  // The id is empty until the core has told its context.
  if (!interviewId) return null;
  return (
    <div className="qv-floating-knowledge">
      <OperationRecoverySlot interviewId={interviewId} />
      <PerSignIn subject={interviewId}>
        <ScreenshotRetryPanel interviewId={interviewId} target={target} />
        <KnowledgeScreenshotPanel interviewId={interviewId} />
      </PerSignIn>
    </div>
  );
}

function retryTarget(state: LiveState) {
  const round = currentRound(state);
  // Rounds of other kinds, and screenshots without a finished, saved answer, offer nothing to
  // retry.
  return round?.sourceType === 'screenshot' ? savedAnswerOf(round) : undefined;
}
