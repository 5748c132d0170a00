/**
 * The one source of time. Rules take a time as an argument; owners take a `Clock`.
 * Nothing else reads the time or sets a timer, so a test moves all of it by hand.
 */

/** What `setTimeout` gives back; only `clearTimeout` of the same clock understands it. */
export type TimerHandle = object | number;

export interface Clock {
  /** Milliseconds since 1970, as the system's clock tells them. */
  now(): number;
  setTimeout(run: () => void, delayMs: number): TimerHandle;
  clearTimeout(timer: TimerHandle): void;
}

/** Completes after `delayMs` of the clock's time. */
export function sleep(clock: Clock, delayMs: number): Promise<void> {
  return new Promise((resolve) => {
    clock.setTimeout(resolve, delayMs);
  });
}

/** Runs again and again, `periodMs` apart, until the returned end is called. */
export function every(clock: Clock, periodMs: number, run: () => void): () => void {
  let timer = clock.setTimeout(tick, periodMs);
  function tick(): void {
    timer = clock.setTimeout(tick, periodMs);
    run();
  }
  return () => clock.clearTimeout(timer);
}

/** What a bounded wait gives when time ran out first. */
export const TIMED_OUT = Symbol('timed out');

/** Waits for `work`, but no longer than `limitMs`. The work itself is not cancelled. */
export function within<T>(
  clock: Clock,
  limitMs: number,
  work: Promise<T>,
): Promise<T | typeof TIMED_OUT> {
  return new Promise((resolve, reject) => {
    const timer = clock.setTimeout(() => resolve(TIMED_OUT), limitMs);
    work.then(resolve, reject).finally(() => clock.clearTimeout(timer));
  });
}

/** What `work` gives; nothing when it fails or takes longer than `limitMs`. */
export async function ifInTime<T>(
  clock: Clock,
  limitMs: number,
  work: Promise<T>,
): Promise<T | undefined> {
  const result = await within(clock, limitMs, work).catch(() => undefined);
  return result === TIMED_OUT ? undefined : result;
}
