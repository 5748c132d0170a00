import type { Clock } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';

const WATCHDOG_MS = 70_000;

/** Notices a provider that has gone silent while it is sent audio. Silence on both sides is fine. */
export class Watchdog {
  readonly #clock: Clock;
  readonly #timer: Timer;
  readonly #lastMessageAt: () => number | undefined;
  readonly #bark: () => void;
  /** The audio that was sent since the session's last event. */
  #unanswered: { firstAt: number; lastAt: number } | undefined;

  /** `lastMessageAt` also knows of the messages that raise no event. */
  constructor(clock: Clock, lastMessageAt: () => number | undefined, bark: () => void) {
    this.#clock = clock;
    this.#timer = new Timer(clock);
    this.#lastMessageAt = lastMessageAt;
    this.#bark = bark;
  }

  noteEvent(): void {
    this.#unanswered = undefined;
  }

  noteSend(): void {
    const now = this.#clock.now();
    this.#unanswered = { firstAt: this.#silentSince() ?? now, lastAt: now };
    if (!this.#timer.isSet) this.#check();
  }

  stop(): void {
    this.#timer.clear();
  }

  /** Nothing while the provider owes no answer. */
  #silentSince(): number | undefined {
    const messageAt = this.#lastMessageAt() ?? Number.NEGATIVE_INFINITY;
    if (!this.#unanswered || messageAt >= this.#unanswered.lastAt) return undefined;
    return Math.max(messageAt, this.#unanswered.firstAt);
  }

  #check(): void {
    const since = this.#silentSince();
    if (since === undefined) return;
    const leftMs = since + WATCHDOG_MS - this.#clock.now();
    if (leftMs > 0) this.#timer.set(leftMs, () => this.#check());
    else this.#bark();
  }
}
