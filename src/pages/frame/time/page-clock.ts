import type { Clock } from '#shared/time/clock';

/** The pages' real clock. */
export const pageClock: Clock = {
  now: () => Date.now(),
  setTimeout: (run, delayMs) => window.setTimeout(run, delayMs),
  clearTimeout: (timer) => window.clearTimeout(timer as number),
};
