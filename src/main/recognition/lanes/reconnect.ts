import type { Clock } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';

const RECONNECT_BACKOFF_MS = [500, 1000, 2000, 4000];
const LONGEST_BACKOFF_MS = 8000;

/** Trouble that is older has passed. */
const TROUBLE_MS = 60_000;
const FAILOVER_THRESHOLD = 3;

/** How long a lane waits before it tries again, and when it has tried one provider enough. */
export class Reconnect {
  readonly #clock: Clock;
  readonly #timer: Timer;
  #scheduled = 0;
  #scheduledAt = 0;
  #failedAt: number[] = [];

  constructor(clock: Clock) {
    this.#clock = clock;
    this.#timer = new Timer(clock);
  }

  schedule(connect: () => void): void {
    if (this.#timer.isSet) return;
    const now = this.#clock.now();
    if (now - this.#scheduledAt >= TROUBLE_MS) this.#scheduled = 0;
    this.#scheduledAt = now;
    this.#timer.set(RECONNECT_BACKOFF_MS[this.#scheduled++] ?? LONGEST_BACKOFF_MS, connect);
  }

  /** Counts a failed attempt. True when it is one too many; the count then starts anew. */
  noteFailure(): boolean {
    const now = this.#clock.now();
    this.#failedAt = [...this.#failedAt.filter((at) => now - at < TROUBLE_MS), now];
    if (this.#failedAt.length < FAILOVER_THRESHOLD) return false;
    this.#failedAt = [];
    return true;
  }

  reset(): void {
    this.#timer.clear();
    this.#scheduled = 0;
    this.#failedAt = [];
  }
}
