import type { Clock } from '#shared/time/clock';

/** The core's real clock. */
export const systemClock: Clock = {
  now: () => Date.now(),
  setTimeout: (run, delayMs) => setTimeout(run, delayMs),
  clearTimeout: (timer) => clearTimeout(timer as NodeJS.Timeout),
};

/** The same clock for work that may be dropped: its timers don't keep the process alive. */
export const backgroundClock: Clock = {
  ...systemClock,
  setTimeout: (run, delayMs) => setTimeout(run, delayMs).unref(),
};

/** For measuring how long something takes: finer than a millisecond, and never set back. */
export const stopwatchMs = (): number => performance.now();

/** For periods and debounces, which must not notice when the computer's clock is set. */
export const steadyClock: Clock = { ...backgroundClock, now: stopwatchMs };
