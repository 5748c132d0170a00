import { type Clock, within } from '#shared/time/clock';

/** An interview that can't be ended must not hold a quit that the user confirmed. */
const END_BEFORE_QUIT_TIMEOUT_MS = 10_000;

/** What leaving needs to know of a live interview, and may do to it. */
interface LiveInterview {
  isActive(): boolean;
  onChange(listener: (active: boolean) => void): () => void;
  /** Asks the user whether it may end. */
  confirmEnd(): Promise<boolean>;
  /** Begins its ordinary end; false when nobody is left who could carry it out. */
  beginEnd(): boolean;
}

/**
 * The one road out of the application that a user takes, so that no live interview ends unasked or
 * without its last answers.
 */
export class QuitRequests {
  /** Asking or ending: a second request has nothing to add to the first. */
  #underWay = false;
  readonly #interview: LiveInterview;
  readonly #clock: Clock;

  constructor(interview: LiveInterview, clock: Clock) {
    this.#interview = interview;
    this.#clock = clock;
  }

  async request(leave: () => void): Promise<void> {
    if (this.#underWay) return;
    this.#underWay = true;
    try {
      if (this.#interview.isActive() && !(await this.#interview.confirmEnd())) return;
      if (this.#interview.isActive()) await this.#endBeforeQuit();
    } finally {
      this.#underWay = false;
    }
    leave();
  }

  async #endBeforeQuit(): Promise<void> {
    let stopListening = () => {};
    const ended = new Promise<void>((resolve) => {
      stopListening = this.#interview.onChange((active) => {
        if (!active) resolve();
      });
    });
    if (this.#interview.beginEnd()) await within(this.#clock, END_BEFORE_QUIT_TIMEOUT_MS, ended);
    stopListening();
  }
}
