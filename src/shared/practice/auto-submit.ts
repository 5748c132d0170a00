import type { Clock } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';

export const AUTO_SUBMIT_SECONDS = 3;

interface CountdownListener {
  onTick(secondsLeft: number): void;
  onSubmit(): void;
}

/** The seconds in which a candidate who only paused can go on before the answer is sent. */
export class AutoSubmitCountdown {
  readonly #timer: Timer;
  readonly #listener: CountdownListener;

  constructor(clock: Clock, listener: CountdownListener) {
    this.#timer = new Timer(clock);
    this.#listener = listener;
  }

  start(): void {
    this.#count(AUTO_SUBMIT_SECONDS);
  }

  stop(): void {
    this.#timer.clear();
  }

  #count(secondsLeft: number): void {
    if (secondsLeft === 0) {
      this.#listener.onSubmit();
      return;
    }
    this.#timer.set(1000, () => this.#count(secondsLeft - 1));
    this.#listener.onTick(secondsLeft);
  }
}
