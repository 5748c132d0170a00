import type { Clock } from '#shared/time/clock';

/** The pages' real clock. */
export const pageClock: Clock = {
  now: () => Date.now(),
  setTimeout: (run, delayMs) => window.setTimeout(run, delayMs),
  clearTimeout: (timer) => window.clearTimeout(timer as number),
};

/** For measuring how long something takes: it doesn't notice when the computer's clock is set. */
export const stopwatchMs = (): number => performance.now();
