import { answerInHand, currentText } from '#shared/practice/flow';
import type { PracticeAnswerRequest } from '#shared/practice/records';
import { forgetAnswer, type KeptAnswer, keepAnswer } from '../../frame/kept-answers';
import type { Run, RunState } from './run';

/** What has been typed and said for the current turn, and isn't on the server yet. */
export function inHand(run: Run): PracticeAnswerRequest | null {
  const { flow, answerStartMs } = run.get();
  const lastedMs = answerStartMs === undefined ? 0 : run.stopwatchMs() - answerStartMs;
  return answerInHand(flow, Math.max(0, Math.round(lastedMs)));
}

/** Writes it down, for when the page can't send it any more. */
export function keepInHand(run: Run, isLast: boolean): KeptAnswer | undefined {
  const { turn } = run.get().flow;
  if (!turn) return undefined;
  const request = inHand(run);
  if (!request) return void forgetInHand(run);
  const kept = { turnId: turn.id, request, isLast };
  keepAnswer(run.userId, run.sessionId, kept);
  return kept;
}

/** The server has it, or nobody wants it any more. */
export function forgetInHand(run: Run): void {
  forgetAnswer(run.userId, run.sessionId);
}

/** An end now would leave nothing to report on. */
export function hasAnsweredNothing({ answered, flow }: RunState): boolean {
  return answered.length === 0 && currentText(flow) === '' && !flow.pendingSubmit;
}
