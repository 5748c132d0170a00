import { Timer } from '#shared/time/timer';
import type { LaneContext } from './context';

const ROLLOVER_RETRY_BACKOFF_MS = [30_000, 60_000, 120_000, 240_000, 480_000];

/** When a lane's long-lived slot is to be replaced. A renewal that fails never harms that slot. */
export class Renewal {
  isDue = false;

  readonly #context: LaneContext;
  readonly #timer: Timer;
  #retries = 0;

  constructor(context: LaneContext) {
    this.#context = context;
    this.#timer = new Timer(context.clock);
  }

  /** A new slot is ready. */
  beginPeriod(minutes: number): void {
    this.reset();
    this.#dueIn(minutes * 60_000);
  }

  retry(): void {
    const delayMs = ROLLOVER_RETRY_BACKOFF_MS[this.#retries];
    if (delayMs === undefined) {
      this.#context.log(`rollover gave up after ${this.#retries} retries; keeping current session`);
      return;
    }
    this.#retries++;
    this.#dueIn(delayMs);
  }

  reset(): void {
    this.#timer.clear();
    this.isDue = false;
    this.#retries = 0;
  }

  #dueIn(delayMs: number): void {
    this.#timer.set(delayMs, () => {
      this.isDue = true;
      this.#context.renewWhenQuiet();
    });
  }
}
