import type { Clock } from '#shared/time/clock';

type Timer = ReturnType<Clock['setTimeout']>;

const realClock: Clock = {
  now: () => Date.now(),
  setTimeout: (run, delayMs) => setTimeout(run, delayMs),
  clearTimeout: (timer) => clearTimeout(timer as NodeJS.Timeout),
};

/** The server's own time, which a test can move on: tokens and codes grow old at once. */
export class ServerClock implements Clock {
  readonly #base: Clock;
  readonly #timers = new Set<Timer>();
  #aheadMs = 0;

  constructor(base: Clock = realClock) {
    this.#base = base;
  }

  now(): number {
    return this.#base.now() + this.#aheadMs;
  }

  setTimeout: Clock['setTimeout'] = (run, delayMs) => {
    const timer = this.#base.setTimeout(() => {
      this.#timers.delete(timer);
      run();
    }, delayMs);
    this.#timers.add(timer);
    return timer;
  };

  clearTimeout: Clock['clearTimeout'] = (timer) => {
    this.#timers.delete(timer as Timer);
    this.#base.clearTimeout(timer);
  };

  moveOn(byMs: number): void {
    this.#aheadMs += byMs;
  }

  /** Back to now, with nothing left to come. */
  reset(): void {
    for (const timer of this.#timers) this.clearTimeout(timer);
    this.#aheadMs = 0;
  }
}

/** Every time on the wire: ISO 8601 with milliseconds. */
export function wireTime(atMs: number): string {
  return new Date(atMs).toISOString();
}
