import { type AnswerManner, currentText, isTypedMode } from '#shared/practice/flow';
import type { InputMode } from '#shared/practice/records';
import { spokenStats } from '#shared/practice/spoken-answer';
import type { Run, RunState } from './run';

/** How the current turn has been answered so far. */
export function answerManner(run: Run, given?: InputMode): AnswerManner {
  const { flow, answerStartMs } = run.get();
  const inputMode = given ?? (isTypedMode(flow) ? 'TEXT' : 'VOICE');
  const speechStats = inputMode === 'VOICE' ? spokenStats(flow.answer.spoken) : undefined;
  const lastedMs = answerStartMs === undefined ? 0 : run.stopwatchMs() - answerStartMs;
  return {
    inputMode,
    durationMs: Math.max(0, Math.round(lastedMs)),
    ...(speechStats && { speechStats }),
  };
}

/** An end now would leave nothing to report on. */
export function hasAnsweredNothing({ answered, flow }: RunState): boolean {
  return answered.length === 0 && currentText(flow) === '' && !flow.pendingSubmit;
}
