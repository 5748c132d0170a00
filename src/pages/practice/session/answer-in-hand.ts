import { isRefusedForGood } from '#shared/api/failure';
import type { AnswerInHand } from '#shared/practice/core-link';
import { answerInHand, currentText } from '#shared/practice/flow';
import type { PracticeAnswerRequest } from '#shared/practice/records';
import { api } from '../../frame/api/api';
import { tryCore } from '../../frame/bridge';
import type { Run, RunState, UnsavedDecision } from './run';

/** What has been typed and said for the current turn, and isn't on the server yet. */
export function inHand(run: Run): PracticeAnswerRequest | null {
  const { flow, answerStartMs } = run.get();
  const lastedMs = answerStartMs === undefined ? 0 : run.stopwatchMs() - answerStartMs;
  return answerInHand(flow, Math.max(0, Math.round(lastedMs)));
}

/**
 * Leaves it with the core, for when the page has to go. Until its question is there, the core still has
 * what an earlier page has left; after the end, what is left is the core's own.
 */
export function leaveInHand(run: Run): void {
  const { turn } = run.get().flow;
  const request = inHand(run);
  if (turn && !run.end) tellCore(run, request && { turnId: turn.id, request });
}

/** The page has what an earlier one had left. */
export function takeInHand(run: Run): void {
  tellCore(run, null);
}

function tellCore({ sessionId, userId }: Run, answer: AnswerInHand | null): void {
  void tryCore('practice:keep-answer', { sessionId, ownerId: userId, answer });
}

/**
 * For an end that the candidate has asked for: an answer that doesn't get through is given up by nobody
 * but them. It stays in hand where there is nobody to ask.
 */
export async function saveInHand(run: Run): Promise<void> {
  const { turn } = run.get().flow;
  const answer = inHand(run);
  let decision: UnsavedDecision = 'again';
  while (turn && answer && decision === 'again') {
    if (!run.isHere() || !run.isAttended) return;
    try {
      await api.submitPracticeAnswer(run.sessionId, turn.id, answer);
      break;
    } catch (error) {
      decision = await whatNow(run, !isRefusedForGood(error));
    }
  }
  if (decision !== 'nobody there') run.dispatch({ type: 'ended' });
}

async function whatNow(run: Run, mayRetry: boolean): Promise<UnsavedDecision> {
  if (!run.isHere() || !run.isAttended) return 'nobody there';
  const decision = await new Promise<UnsavedDecision>((decide) =>
    run.set({ unsaved: { mayRetry, decide } }),
  );
  run.set({ unsaved: undefined });
  return decision;
}

/** An end now would leave nothing to report on. */
export function hasAnsweredNothing({ answered, flow }: RunState): boolean {
  return answered.length === 0 && currentText(flow) === '' && !flow.pendingSubmit;
}
