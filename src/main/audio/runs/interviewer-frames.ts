import { createInterviewerFrameWatch } from '#shared/audio/frame-watch';
import { type Clock, every } from '#shared/time/clock';

const CHECK_MS = 1000;

/** Tells when the system output stops delivering chunks, and when it delivers again. */
export class InterviewerFrames {
  readonly #clock: Clock;
  readonly #tell: (flowing: boolean) => void;
  readonly #watch = createInterviewerFrameWatch();
  #stopChecks: (() => void) | undefined;

  constructor(clock: Clock, tell: (flowing: boolean) => void) {
    this.#clock = clock;
    this.#tell = tell;
  }

  get flowing(): boolean {
    return this.#watch.flowing;
  }

  note(): void {
    this.#watch.note(this.#clock.now());
  }

  /** No chunk can come, so none is waited for. */
  noteLost(): void {
    this.#watch.note(Number.NEGATIVE_INFINITY);
  }

  /** The wait for a chunk begins now, also after a pause. */
  start(): void {
    this.stop();
    this.#stopChecks = every(this.#clock, CHECK_MS, () => {
      const changed = this.#watch.check(this.#clock.now());
      if (changed !== null) this.#tell(changed);
    });
  }

  pause(): void {
    this.#stopChecks?.();
  }

  /** Takes a warning back that would otherwise stay on the screen. */
  stop(): void {
    this.pause();
    const wasStalled = !this.#watch.flowing;
    this.#watch.reset(this.#clock.now());
    if (wasStalled) this.#tell(true);
  }
}
