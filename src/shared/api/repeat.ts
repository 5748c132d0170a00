import { type Clock, ifInTime, sleep } from '#shared/time/clock';
import { isApiFailure, isLostReply, isPassingTrouble, isRefusal } from './failure';
import { failureStatus } from './failure-status';
import { isServerFallback } from './server-error-fallback';

/** A line that broke under a request, or a server that restarts, is mostly back within some seconds. */
const KEEP_TRYING_MS = 8000;
const PAUSE_MS = 1000;
/** Whoever waits for what has come of a write has waited for the write already. */
const LOOK_MS = 10_000;

/** A server that is there and fails (500) will mostly fail again. */
const isAway = (error: unknown): boolean => isPassingTrouble(error) && failureStatus(error) !== 500;

/**
 * For what does no harm when it is sent twice, and follows on trouble: waits until that has passed. A
 * try that has itself taken so long is the last.
 */
export async function keepTrying<Reply>(
  clock: Clock,
  send: () => Promise<Reply>,
  forMs = KEEP_TRYING_MS,
  isWorthMore = isAway,
): Promise<Reply> {
  const startedMs = clock.now();
  for (let mayPass = isWorthMore; ; mayPass = isAway) {
    try {
      return await send();
    } catch (error) {
      if (!mayPass(error) || clock.now() - startedMs >= forMs) throw error;
    }
    await sleep(clock, PAUSE_MS);
  }
}

/** For a write that does no harm when it is sent twice: once its reply is lost, it is sent again. */
export function sendUntilAnswered<Reply>(clock: Clock, send: () => Promise<Reply>): Promise<Reply> {
  return keepTrying(clock, send, KEEP_TRYING_MS, isLostReply);
}

/** What the server says after a write that seemed to fail; nothing where it can't be asked in time. */
export function lookAfter<Found>(
  clock: Clock,
  look: () => Promise<Found>,
): Promise<Found | undefined> {
  return ifInTime(clock, LOOK_MS, keepTrying(clock, look));
}

/** How to look for what may have been done, by its name. */
const unsettled = new Map<string, () => Promise<unknown>>();

/**
 * For what would be done twice if it were sent twice. After a lost reply, `look` gives what has come of
 * it, or nothing where it wasn't done.
 *
 * What makes something new each time has a name, which tells it from all others. When a connection
 * breaks, browsers send a request again by themselves, and only the second reply is heard: so it is
 * looked for unless the server refuses it, and once more before the next try.
 */
export async function sendOnce<Reply>(
  clock: Clock,
  send: () => Promise<Reply>,
  look: () => Promise<Reply | undefined>,
  name?: string,
): Promise<Reply> {
  const earlier = unsettled.get(name ?? '') as typeof look | undefined;
  const find = () => lookAfter(clock, earlier ?? look);
  let done = earlier && (await find());
  try {
    done ??= await send();
  } catch (error) {
    if (name ? isRefusal(error) : !isLostReply(error)) throw error;
    if (name) unsettled.set(name, earlier ?? look);
    done = await find();
    if (done === undefined) throw error;
  }
  if (name) unsettled.delete(name);
  return done;
}

/**
 * Whether something may be deleted though its deletion failed. Of a request that the browser has sent
 * again, a server that restarts says no more than that it isn't there. With a reason it's an answer.
 */
function mayBeDeleted(error: unknown): boolean {
  const hasReason = isApiFailure(error) && !isServerFallback(error);
  return isLostReply(error) || (failureStatus(error) === 503 && !hasReason);
}

/** What isn't there any more is deleted, whoever has done it. */
export async function sendDeletion(clock: Clock, send: () => Promise<unknown>): Promise<void> {
  try {
    await keepTrying(clock, send, KEEP_TRYING_MS, mayBeDeleted);
  } catch (error) {
    if (failureStatus(error) !== 404) throw error;
  }
}
