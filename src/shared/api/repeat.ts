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

/** What isn't there any more is deleted, whoever has done it. */
export async function sendDeletion(clock: Clock, send: () => Promise<unknown>): Promise<void> {
  try {
    await sendUntilAnswered(clock, send);
  } catch (error) {
    if (failureStatus(error) !== 404) throw error;
  }
}
