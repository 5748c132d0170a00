import { isRefusedForGood } from '#shared/api/failure';
import { answerInHand, currentText, isAnswering } from '#shared/practice/flow';
import type { PracticeAnswerRequest } from '#shared/practice/records';
import { every } from '#shared/time/clock';
import { api } from '../../frame/api/api';
import { tryCore } from '../../frame/bridge';
import type { Run, RunState, UnsavedDecision } from './run';

/** So much of an answer may go with a page that crashes, or a process that is ended at once. */
const KEEP_PERIOD_MS = 3000;

/**
 * Leaves what is in hand with the core while it grows. What is sent goes there first, or an older text
 * that is left could take the place of the whole answer.
 */
export function keepInHand(run: Run): () => void {
  let kept = run.get().flow.answer;
  return every(run.clock, KEEP_PERIOD_MS, () => {
    const { flow } = run.get();
    if (flow.answer === kept || !isAnswering(flow)) return;
    kept = flow.answer;
    leaveInHand(run);
  });
}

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
  if (!run.end) tellCore(run, inHand(run));
}

/** The server has it, or nobody wants it any more. */
export function forgetInHand(run: Run): void {
  tellCore(run, null);
}

function tellCore(run: Run, request: PracticeAnswerRequest | null): void {
  const { sessionId, userId: ownerId } = run;
  const turnId = run.get().flow.turn?.id;
  if (turnId) void tryCore('practice:keep-answer', { sessionId, ownerId, turnId, request });
}

/**
 * For an end that the candidate has asked for: an answer that doesn't get through is given up by nobody
 * but them. It stays in hand where there is nobody to ask.
 */
export async function saveInHand(run: Run): Promise<void> {
  const { turn } = run.get().flow;
  const answer = inHand(run);
  const isAskable = (): boolean => run.isHere() && run.isAttended;
  leaveInHand(run);
  while (turn && answer) {
    if (!isAskable()) return;
    try {
      await api.submitPracticeAnswer(run.sessionId, turn.id, answer);
      break;
    } catch (error) {
      const decision = isAskable() ? await ask(run, !isRefusedForGood(error)) : 'nobody there';
      if (decision === 'nobody there') return;
      if (decision === 'give up') break;
    }
  }
  run.dispatch({ type: 'ended' });
}

async function ask(run: Run, mayRetry: boolean): Promise<UnsavedDecision> {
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
