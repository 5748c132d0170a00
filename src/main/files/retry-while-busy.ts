import { readFile } from 'node:fs/promises';
import { type Clock, sleep } from '#shared/time/clock';
import { systemClock } from '../time/system-clock';

/** On Windows a virus scanner or a backup holds a fresh file, mostly for a moment. */
const BUSY_CODES: readonly unknown[] = ['EPERM', 'EBUSY', 'EACCES'];

/** How often a held file is tried again before its operation fails. */
export interface Patience {
  readonly retries: number;
  readonly pauseMs: number;
}

/** For what is written again anyway. */
export const A_MOMENT: Patience = { retries: 3, pauseMs: 30 };

/** Some scanners need more than a second. For what nobody would write again. */
export const TWO_SECONDS: Patience = { retries: 20, pauseMs: 100 };

/**
 * Repeats a file operation that Windows refuses because somebody else has the file open.
 * Gives what the operation gives, or fails as its last attempt did. Attempts are counted from 1.
 */
export async function retryWhileBusy<Result>(
  platform: string,
  act: (attempt: number) => Promise<Result>,
  patience = A_MOMENT,
  clock: Clock = systemClock,
): Promise<Result> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await act(attempt);
    } catch (error) {
      if (attempt > patience.retries || !isBusy(error, platform)) throw error;
    }
    await sleep(clock, patience.pauseMs);
  }
}

/** The same for the few callers that must be done before anything else runs. */
export function retryWhileBusySync<Result>(
  platform: string,
  act: (attempt: number) => Result,
  patience = A_MOMENT,
  pause: (ms: number) => void = block,
): Result {
  for (let attempt = 1; ; attempt++) {
    try {
      return act(attempt);
    } catch (error) {
      if (attempt > patience.retries || !isBusy(error, platform)) throw error;
    }
    pause(patience.pauseMs);
  }
}

/** Reads a file that nobody would read again. */
export function readPatiently(path: string): Promise<Buffer> {
  return retryWhileBusy(process.platform, () => readFile(path), TWO_SECONDS);
}

/** Whether Windows refused a file only because somebody else has it open. */
export function isBusy(error: unknown, platform: string): boolean {
  const { code } = (error ?? {}) as NodeJS.ErrnoException;
  return platform === 'win32' && BUSY_CODES.includes(code);
}

function block(ms: number): void {
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms);
}
