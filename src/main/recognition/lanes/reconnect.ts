import type { Clock } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';

const RECONNECT_BACKOFF_MS = [500, 1000, 2000, 4000];
const LONGEST_BACKOFF_MS = 8000;

const FAILOVER_WINDOW_MS = 60_000;
const FAILOVER_THRESHOLD = 3;

interface Failure {
  readonly at: number;
  /** The provider had taken the session before it failed it. */
  readonly wasReady: boolean;
}

/** How long a lane waits before it tries again, and when it has tried one provider enough. */
export class Reconnect {
  readonly #clock: Clock;
  readonly #timer: Timer;
  #scheduled = 0;
  #scheduledAt = 0;
  #failures: Failure[] = [];

  constructor(clock: Clock) {
    this.#clock = clock;
    this.#timer = new Timer(clock);
  }

  schedule(connect: () => void): void {
    if (this.#timer.isSet) return;
    const now = this.#clock.now();
    // Trouble that has long passed makes no wait longer.
    if (now - this.#scheduledAt >= FAILOVER_WINDOW_MS) this.#scheduled = 0;
    this.#scheduledAt = now;
    this.#timer.set(RECONNECT_BACKOFF_MS[this.#scheduled++] ?? LONGEST_BACKOFF_MS, connect);
  }

  /** Counts a failure. True when it is one too many; the count then starts anew. */
  noteFailure(wasReady: boolean): boolean {
    const now = this.#clock.now();
    const recent = this.#failures.filter(({ at }) => now - at < FAILOVER_WINDOW_MS);
    this.#failures = [...recent, { at: now, wasReady }];
    if (this.#failures.length < FAILOVER_THRESHOLD) return false;
    this.#failures = [];
    return true;
  }

  /** A session has ended that the provider didn't fail: what was refused before it counts no more. */
  startAnew(): void {
    this.#scheduled = 0;
    this.#failures = this.#failures.filter(({ wasReady }) => wasReady);
  }

  reset(): void {
    this.#timer.clear();
    this.#scheduled = 0;
    this.#failures = [];
  }
}
