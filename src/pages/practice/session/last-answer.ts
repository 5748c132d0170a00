import { isRefusedForGood } from '#shared/api/failure';
import { sendUntilAnswered } from '#shared/api/repeat';
import { api } from '../../frame/api/api';
import type { KeptAnswer } from '../../frame/kept-answers';
import { forgetInHand, keepInHand } from './answer-in-hand';
import type { Run, UnsavedDecision } from './run';

/** What becomes of the answer in hand when the session ends. */

/** Whoever opens the computer has a network again only some seconds later. */
const KEEP_TRYING_MS = 20_000;
/** A request that left before the network was there may hang for long. */
const FIRST_TRY_MS = 5000;

/**
 * Gives whether the server has the answer in hand. One that doesn't get through is given up only by
 * the candidate, as long as there is one to ask.
 */
export async function saveLastAnswer(run: Run): Promise<boolean> {
  const answer = keepInHand(run, true);
  if (!answer) return false;
  let decision: UnsavedDecision = run.isAttended ? 'again' : 'nobody there';
  while (decision === 'again') {
    try {
      return await send(run, answer);
    } catch (error) {
      decision = await whatNow(run, !isRefusedForGood(error));
    }
  }
  if (decision === 'nobody there') return saveUnasked(run, answer);
  forgetInHand(run);
  return false;
}

/** What doesn't get through waits for the next login. */
async function saveUnasked(run: Run, answer: KeptAnswer): Promise<boolean> {
  const limits = [FIRST_TRY_MS];
  try {
    const trySoon = () => send(run, answer, limits.pop());
    return await sendUntilAnswered(run.clock, trySoon, KEEP_TRYING_MS);
  } catch (error) {
    if (isRefusedForGood(error)) forgetInHand(run);
    return false;
  }
}

async function send(run: Run, { turnId, request }: KeptAnswer, timeoutMs?: number): Promise<true> {
  // By now somebody else may have signed in, whom the server would refuse it.
  if (!run.isSignedIn()) throw new Error('Signed out before the last answer was saved');
  await api.submitPracticeAnswer(run.sessionId, turnId, request, timeoutMs);
  forgetInHand(run);
  return true;
}

async function whatNow(run: Run, mayRetry: boolean): Promise<UnsavedDecision> {
  if (!run.isHere() || !run.isAttended) return 'nobody there';
  const decision = await new Promise<UnsavedDecision>((decide) =>
    run.set({ unsaved: { mayRetry, decide } }),
  );
  run.set({ unsaved: undefined });
  return decision;
}
