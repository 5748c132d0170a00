import { type Clock, sleep, TIMED_OUT, within } from '#shared/time/clock';
import { ApiFailure, isApiFailure, isLostReply, isMissing, isRefusal } from './failure';
import { failureStatus } from './failure-status';
import { isServerFallback } from './server-error-fallback';

/** A line that broke under a request, or a server that restarts, is mostly back within some seconds. */
const KEEP_TRYING_MS = 8000;
const PAUSE_MS = 1000;
/** Whoever waits for what has come of a write has waited for the write already. */
const LOOK_MS = 10_000;

/** A server that restarts says 503; where it gives a reason, that is an answer. */
export function isRestarting(error: unknown): boolean {
  const hasReason = isApiFailure(error) && !isServerFallback(error);
  return failureStatus(error) === 503 && !hasReason;
}

/** Whether a request that failed may get through soon. */
const mayPass = (error: unknown): boolean => isLostReply(error) || isRestarting(error);

/**
 * For what does no harm when it is sent twice: a read that has to tell whether a write was done, or a
 * write that says how something is to be. Sends it until the server has answered. A try that has itself
 * taken so long is the last.
 */
export async function sendUntilAnswered<Reply>(
  clock: Clock,
  send: () => Promise<Reply>,
  forMs = KEEP_TRYING_MS,
): Promise<Reply> {
  const startedMs = clock.now();
  while (true) {
    try {
      return await send();
    } catch (error) {
      if (!mayPass(error) || clock.now() - startedMs >= forMs) throw error;
    }
    await sleep(clock, PAUSE_MS);
  }
}

/** What the server says after a write that seemed to fail; nothing where it can't be asked in time. */
export function lookAfter<Found>(
  clock: Clock,
  look: () => Promise<Found>,
): Promise<Found | undefined> {
  return lookBefore(clock, look).catch(() => undefined);
}

/**
 * What the server says before such a write is sent again. Fails where it can't tell in time: only a
 * refusal is an answer, by which nothing was found.
 */
export async function lookBefore<Found>(
  clock: Clock,
  look: () => Promise<Found>,
): Promise<Found | undefined> {
  const asked = sendUntilAnswered(clock, look).catch((error) => {
    if (!isRefusal(error)) throw error;
    return undefined;
  });
  const found = await within(clock, LOOK_MS, asked);
  if (found === TIMED_OUT) throw new ApiFailure('timeout');
  return found;
}

/**
 * For what would be done twice if it were sent twice. Unless the server has refused it, `look` gives
 * what has come of it, or nothing where it wasn't done: when a connection breaks, browsers send a
 * request again by themselves, and only the second reply is heard.
 */
export async function sendOnce<Reply>(
  clock: Clock,
  send: () => Promise<Reply>,
  look: () => Promise<Reply | undefined>,
): Promise<Reply> {
  try {
    return await send();
  } catch (error) {
    const done = isRefusal(error) ? undefined : await lookAfter(clock, look);
    if (done === undefined) throw error;
    return done;
  }
}

/** What isn't there any more is deleted, whoever has done it. */
export async function sendDeletion(clock: Clock, send: () => Promise<unknown>): Promise<void> {
  try {
    await sendUntilAnswered(clock, send);
  } catch (error) {
    if (!isMissing(error)) throw error;
  }
}
