import type { Clock } from '#shared/time/clock';

const realClock: Clock = {
  now: () => Date.now(),
  setTimeout: (run, delayMs) => setTimeout(run, delayMs),
  clearTimeout: (timer) => clearTimeout(timer as NodeJS.Timeout),
};

/** The server's own time, which a test can move on: tokens and codes grow old at once. */
export class ServerClock implements Clock {
  readonly #base: Clock;
  #aheadMs = 0;

  constructor(base: Clock = realClock) {
    this.#base = base;
  }

  now(): number {
    return this.#base.now() + this.#aheadMs;
  }

  setTimeout: Clock['setTimeout'] = (run, delayMs) => this.#base.setTimeout(run, delayMs);

  clearTimeout: Clock['clearTimeout'] = (timer) => this.#base.clearTimeout(timer);

  moveOn(byMs: number): void {
    this.#aheadMs += byMs;
  }

  backToNow(): void {
    this.#aheadMs = 0;
  }
}

/** Every time on the wire: ISO 8601 with milliseconds. */
export function wireTime(atMs: number): string {
  return new Date(atMs).toISOString();
}
