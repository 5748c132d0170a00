import { shouldPromptShortAnswer } from '#shared/practice/answer-coach';
import { practiceErrorFromApi } from '#shared/practice/errors';
import { isHearing } from '#shared/practice/flow';
import type { InputMode, PracticeStep, PracticeTurn } from '#shared/practice/records';
import { NOTHING_SPOKEN, spokenKeys } from '#shared/practice/spoken-answer';
import { api } from '../../frame/api/api';
import { answerManner } from './answer-in-hand';
import { resetTurn } from './capture';
import { handleGone } from './ending';
import { isBusy, isUnderWay, type Run } from './run';

export function typeDraft(run: Run, text: string): void {
  if (text.trim()) run.track('practice.answer_started', { mode: 'text' });
  run.dispatch({ type: 'draft', text });
}

/** Sends what has been said or typed by now. A retry is the same, since the key is the turn's. */
export function submitAnswer(run: Run, { evenIfShort = false } = {}): void {
  const { flow, skipping, closing } = run.get();
  const { turn, requestKey, phase } = flow;
  if (!turn || skipping || closing || !(isHearing(flow) || phase === 'typing')) return;
  const inputMode: InputMode = phase === 'typing' ? 'TEXT' : 'VOICE';
  const text = (inputMode === 'TEXT' ? flow.draft : flow.transcript).trim();
  if (!text) {
    resetTurn(run);
    return;
  }
  const { promptedTurnId } = run;
  if (!evenIfShort && shouldPromptShortAnswer({ text, turnId: turn.id, promptedTurnId })) {
    run.promptedTurnId = turn.id;
    run.set({ shortPrompt: true });
    return;
  }

  const request = { requestKey, text, ...answerManner(run, inputMode) };
  run.dispatch({ type: 'submit', request });
  const reply = api.submitPracticeAnswer(run.sessionId, turn.id, request);
  run.submission = moveOn(run, { ...turn, status: 'ANSWERED', answerText: text, inputMode }, reply);
}

export async function skipTurn(run: Run): Promise<void> {
  const { turn } = run.get().flow;
  if (!turn || isBusy(run.get()) || !isUnderWay(run.get())) return;
  if (run.skipKey?.turnId !== turn.id) run.skipKey = { turnId: turn.id, key: crypto.randomUUID() };
  run.set({ skipping: true, shortPrompt: false });
  const reply = api.skipPracticeTurn(run.sessionId, turn.id, run.skipKey.key);
  await moveOn(run, { ...turn, status: 'SKIPPED' }, reply);
  run.set({ skipping: false });
}

/** Goes where the server's reply to an answer or a skip leads. Never fails. */
async function moveOn(run: Run, closed: PracticeTurn, reply: Promise<PracticeStep>): Promise<void> {
  const counts = (): boolean => run.isHere() && run.get().flow.phase !== 'ended';
  try {
    const step = await reply;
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
  const { answered, spoken } = run.get();
  run.set({ answered: [...answered.filter(({ id }) => id !== closed.id), closed] });
  if (step.kind === 'TURN') {
    run.ignoredKeys = spokenKeys(spoken);
    run.set({ spoken: NOTHING_SPOKEN, answerStartMs: undefined });
  }
  run.dispatch({ type: 'next', step, requestKey: crypto.randomUUID() });
}
