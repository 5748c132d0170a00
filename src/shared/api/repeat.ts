import { type Clock, sleep } from '#shared/time/clock';
import { isLostReply } from './failure';
import { failureStatus } from './failure-status';

/** A line that broke under a request is mostly back within some seconds. */
const KEEP_TRYING_MS = 8000;
const PAUSE_MS = 1000;

interface Patience {
  forMs?: number;
  /** Whether a failure is worth another try. */
  mayPass?: (error: unknown) => boolean;
}

/**
 * For what does no harm when it is sent twice: a read, above all one that has to tell whether a write
 * was done whose reply was lost. Sends it until the server has answered, and at least two times.
 */
export async function sendUntilAnswered<Reply>(
  clock: Clock,
  send: () => Promise<Reply>,
  { forMs = KEEP_TRYING_MS, mayPass = isLostReply }: Patience = {},
): Promise<Reply> {
  const startedMs = clock.now();
  for (let isRepeat = false; ; isRepeat = true) {
    try {
      return await send();
    } catch (error) {
      const isLate = isRepeat && clock.now() - startedMs >= forMs;
      if (isLate || !mayPass(error)) throw error;
    }
    await sleep(clock, PAUSE_MS);
  }
}

/**
 * For what would be done twice if it were sent twice. After a lost reply, `look` gives what has come of
 * it, or nothing where it wasn't done.
 */
export async function sendOnce<Reply>(
  clock: Clock,
  send: () => Promise<Reply>,
  look: () => Promise<Reply | undefined>,
): Promise<Reply> {
  try {
    return await send();
  } catch (error) {
    const isOpen = isLostReply(error);
    const done = isOpen ? await sendUntilAnswered(clock, look).catch(() => undefined) : undefined;
    if (done === undefined) throw error;
    return done;
  }
}

/** What isn't there any more is deleted, whoever has done it. */
export async function sendDeletion(clock: Clock, send: () => Promise<unknown>): Promise<void> {
  try {
    await sendUntilAnswered(clock, send);
  } catch (error) {
    if (failureStatus(error) !== 404) throw error;
  }
}
