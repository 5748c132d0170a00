import { isRefusedForGood } from '#shared/api/failure';
import { sendUntilAnswered } from '#shared/api/repeat';
import { lastAnswer } from '#shared/practice/flow';
import { api } from '../../frame/api/api';
import { finishBeforeQuit } from '../../frame/before-quit';
import { forgetAnswer, type KeptAnswer, keepAnswer } from '../../frame/kept-answers';
import { answerManner } from './answer-in-hand';
import type { Run } from './run';

/** What becomes of the answer in hand when the session ends, or its page has to go. */

/** Whoever opens the computer has a network again only some seconds later. */
const KEEP_TRYING_MS = 20_000;
/** A request that left before the network was there may hang for long. */
const UNASKED_TRY_MS = 5000;

/** Writes down what has been typed and said so far, for when the page can't send it any more. */
export function keepInHand(run: Run, isLast: boolean): KeptAnswer | undefined {
  const { flow } = run.get();
  if (!flow.turn) return undefined;
  const request = lastAnswer(flow, answerManner(run));
  if (!request) return void forgetInHand(run);
  const kept = { turnId: flow.turn.id, request, isLast };
  keepAnswer(run.userId, run.sessionId, kept);
  return kept;
}

/** The server has it, or nobody wants it any more. */
export function forgetInHand(run: Run): void {
  forgetAnswer(run.userId, run.sessionId);
}

/**
 * Gives whether the server has the answer in hand. One that can't be saved is given up only by the
 * candidate, as long as there is one to ask.
 */
export function saveLastAnswer(run: Run): Promise<boolean> {
  const answer = keepInHand(run, true);
  return finishBeforeQuit(answer ? saveOrAsk(run, answer) : Promise.resolve(false));
}

async function saveOrAsk(run: Run, answer: KeptAnswer): Promise<boolean> {
  while (run.isAttended) {
    const isSaved = await send(run, answer).catch(() => false);
    if (isSaved) return true;
    if (!run.isHere()) return false;
    if (run.isAttended && !(await wantsRetry(run))) {
      forgetInHand(run);
      return false;
    }
  }
  return saveUnasked(run, answer);
}

/** What doesn't get through waits for the next login. */
async function saveUnasked(run: Run, answer: KeptAnswer): Promise<boolean> {
  try {
    const trySoon = () => send(run, answer, UNASKED_TRY_MS);
    return await sendUntilAnswered(run.clock, trySoon, KEEP_TRYING_MS);
  } catch (error) {
    if (isRefusedForGood(error)) forgetInHand(run);
    return false;
  }
}

async function send(run: Run, { turnId, request }: KeptAnswer, timeoutMs?: number): Promise<true> {
  await api.submitPracticeAnswer(run.sessionId, turnId, request, timeoutMs);
  forgetInHand(run);
  return true;
}

async function wantsRetry(run: Run): Promise<boolean> {
  const retries = await new Promise<boolean>((decide) =>
    run.set({ unsaved: { retry: () => decide(true), giveUp: () => decide(false) } }),
  );
  run.set({ unsaved: undefined });
  return retries;
}
