import { type Clock, every, within } from '#shared/time/clock';

/** An interview that can't be ended must not hold a quit that the user confirmed. */
const END_BEFORE_QUIT_TIMEOUT_MS = 10_000;

/** An end that fails is tried again: the network may be back a moment later. */
const NEXT_TRY_MS = 1000;

/** What leaving needs to know of a live interview, and may do to it. */
interface LiveInterview {
  isActive(): boolean;
  onChange(listener: (active: boolean) => void): () => void;
  /** Asks the user whether it may end. */
  confirmEnd(): Promise<boolean>;
  /**
   * Begins its ordinary end, unless that is under way; false when nobody is left who could carry it
   * out.
   */
  beginEnd(): boolean;
}

/** A form that somebody has filled in and not saved. */
interface UnsavedForm {
  isOpen(): boolean;
  /** Asks the user whether it may be lost. */
  confirmLoss(): Promise<boolean>;
}

/**
 * The one road out of the application that a user takes, so that no live interview ends unasked or
 * without its last answers, and no form goes with what was typed.
 */
export class QuitRequests {
  /** Asking or ending: a second request has nothing to add to the first. */
  #underWay = false;
  readonly #interview: LiveInterview;
  readonly #form: UnsavedForm;
  readonly #clock: Clock;

  constructor(interview: LiveInterview, form: UnsavedForm, clock: Clock) {
    this.#interview = interview;
    this.#form = form;
    this.#clock = clock;
  }

  /** Gives whether the application leaves. */
  async request(leave: () => void): Promise<boolean> {
    if (this.#underWay) return false;
    this.#underWay = true;
    try {
      if (this.#interview.isActive() && !(await this.#interview.confirmEnd())) return false;
      if (this.#form.isOpen() && !(await this.#form.confirmLoss())) return false;
      if (this.#interview.isActive()) await this.#endBeforeQuit();
    } finally {
      this.#underWay = false;
    }
    leave();
    return true;
  }

  /** For the ways out on which no interview is asked about. */
  async mayLoseForm(): Promise<boolean> {
    if (!this.#form.isOpen()) return true;
    if (this.#underWay) return false;
    this.#underWay = true;
    try {
      return await this.#form.confirmLoss();
    } finally {
      this.#underWay = false;
    }
  }

  async #endBeforeQuit(): Promise<void> {
    let stopListening = () => {};
    const ended = new Promise<void>((resolve) => {
      stopListening = this.#interview.onChange((active) => {
        if (!active) resolve();
      });
    });
    if (this.#interview.beginEnd()) {
      const stopTrying = every(this.#clock, NEXT_TRY_MS, () => this.#interview.beginEnd());
      await within(this.#clock, END_BEFORE_QUIT_TIMEOUT_MS, ended);
      stopTrying();
    }
    stopListening();
  }
}
