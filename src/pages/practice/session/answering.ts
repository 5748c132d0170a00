import { sendUntilAnswered } from '#shared/api/repeat';
import { hasSaidMore, shouldPromptShortAnswer } from '#shared/practice/answer-coach';
import { practiceErrorFromApi } from '#shared/practice/errors';
import { currentText, isAnswering } from '#shared/practice/flow';
import type { PracticeStep, PracticeTurn } from '#shared/practice/records';
import { api } from '../../frame/api/api';
import { forgetInHand, inHand, leaveInHand } from './answer-in-hand';
import { lastWords } from './capture';
import { handleGone } from './ending';
import type { Run } from './run';

export function typeDraft(run: Run, text: string): void {
  if (text.trim()) run.track('practice.answer_started', { mode: 'text' });
  run.dispatch({ type: 'draft', text });
  noteMore(run);
}

/** A retry is the same, since the key is the turn's. */
export function submitAnswer(run: Run): void {
  if (run.get().flow.phase === 'typing') sendAnswer(run);
  else run.dispatch({ type: 'finish' });
}

export function isTooShort({ get, prompted }: Run): boolean {
  const { flow } = get();
  const turnId = flow.turn?.id ?? '';
  const promptedTurnId = prompted?.turnId;
  return shouldPromptShortAnswer({ text: currentText(flow), turnId, promptedTurnId });
}

/** Nobody is asked for more any longer once they have given it. Says whether they just have. */
export function noteMore(run: Run): boolean {
  const { flow, shortPrompt } = run.get();
  const hasMore = shortPrompt && hasSaidMore(run.prompted?.text ?? '', currentText(flow));
  if (hasMore) run.set({ shortPrompt: false });
  return hasMore;
}

/** Sends all that has been typed and said, unless there should be more of it. */
export function sendAnswer(run: Run): void {
  const { flow } = run.get();
  const { turn } = flow;
  const text = currentText(flow);
  // Recognition can take its words back; then there is nothing to send.
  const request = text ? inHand(run) : null;
  if (!turn) return;
  const shortPrompt = isTooShort(run);
  if (shortPrompt || !request) {
    run.dispatch({ type: 'wordsIn' });
    run.set({ shortPrompt });
    if (shortPrompt) run.prompted = { turnId: turn.id, text };
    return;
  }

  run.dispatch({ type: 'submit', request });
  leaveInHand(run);
  const { inputMode } = request;
  const reply = api.submitPracticeAnswer(run.sessionId, turn.id, request);
  run.submission = moveOn(run, { ...turn, status: 'ANSWERED', answerText: text, inputMode }, reply);
}

export function skipTurn(run: Run): void {
  const { flow } = run.get();
  const { turn } = flow;
  if (!turn || !isAnswering(flow)) return;
  if (run.skipKey?.turnId !== turn.id) run.skipKey = { turnId: turn.id, key: crypto.randomUUID() };
  const { key } = run.skipKey;
  run.dispatch({ type: 'skip' });
  forgetInHand(run);
  const reply = sendUntilAnswered(run.clock, () =>
    api.skipPracticeTurn(run.sessionId, turn.id, key),
  );
  run.submission = moveOn(run, { ...turn, status: 'SKIPPED' }, reply);
}

/** Goes where the server's reply to an answer or a skip leads. Never fails. */
async function moveOn(run: Run, closed: PracticeTurn, reply: Promise<PracticeStep>): Promise<void> {
  const counts = (): boolean => run.isHere() && run.get().flow.phase !== 'ended';
  try {
    const step = await reply;
    // What is still due of this turn would get into the answer to the next.
    await lastWords(run, 0);
    if (counts()) advanceTurn(run, closed, step);
  } catch (failure) {
    if (!counts()) return;
    const error = practiceErrorFromApi(failure);
    if (error.code === 'PRACTICE_SESSION_ENDED') run.dispatch({ type: 'ended' });
    else if (error.code === 'PRACTICE_NOT_FOUND') void handleGone(run);
    else run.dispatch({ type: 'submitFailed', error });
  }
}

function advanceTurn(run: Run, closed: PracticeTurn, step: PracticeStep): void {
  const { answered } = run.get();
  forgetInHand(run);
  run.set({ answered: [...answered.filter(({ id }) => id !== closed.id), closed] });
  if (step.kind === 'TURN') run.set({ answerStartMs: undefined });
  run.dispatch({ type: 'next', step, requestKey: crypto.randomUUID() });
}
