import type { Clock } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';

export const AUTO_SUBMIT_SECONDS = 3;

/** Somebody speaks for some 350 ms before the core says so, and may begin in the last moment. */
const SPEECH_ON_ITS_WAY_MS = 400;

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
    const waitMs = secondsLeft === 1 ? 1000 + SPEECH_ON_ITS_WAY_MS : 1000;
    this.#timer.set(waitMs, () => this.#count(secondsLeft - 1));
    this.#listener.onTick(secondsLeft);
  }
}
