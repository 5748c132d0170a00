import { type Clock, sleep } from '#shared/time/clock';
import { systemClock } from '../time/system-clock';

/** On Windows a virus scanner or a backup holds a fresh file for a moment. */
const BUSY_CODES: readonly unknown[] = ['EPERM', 'EBUSY', 'EACCES'];
const RETRIES = 3;
const RETRY_DELAY_MS = 30;

/**
 * Repeats a file operation that Windows refuses because somebody else has the file open.
 * Gives the number of the attempt that succeeded, or fails as the last one did.
 */
export async function retryWhileBusy(
  platform: string,
  act: () => Promise<unknown>,
  clock: Clock = systemClock,
): Promise<number> {
  for (let attempt = 1; ; attempt++) {
    try {
      await act();
      return attempt;
    } catch (error) {
      if (!isWorthRetrying(error, attempt, platform)) throw error;
    }
    await sleep(clock, RETRY_DELAY_MS);
  }
}

/** The same for the few callers that must be done before anything else runs. */
export function retryWhileBusySync(
  platform: string,
  act: () => unknown,
  pause: (ms: number) => void = block,
): number {
  for (let attempt = 1; ; attempt++) {
    try {
      act();
      return attempt;
    } catch (error) {
      if (!isWorthRetrying(error, attempt, platform)) throw error;
    }
    pause(RETRY_DELAY_MS);
  }
}

function isWorthRetrying(error: unknown, attempt: number, platform: string): boolean {
  if (platform !== 'win32' || attempt > RETRIES) return false;
  return BUSY_CODES.includes((error as NodeJS.ErrnoException | undefined)?.code);
}

function block(ms: number): void {
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms);
}
