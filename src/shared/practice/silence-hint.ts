const PRACTICE_SILENCE_HINT_MS = 8000;

/** On the meter's scale; a microphone that works hears more than this in an empty room. */
const PRACTICE_SILENCE_LEVEL = 0.1;

/** Decides when to say that the microphone seems to hear nothing, and when to take that back. */
export class PracticeSilenceWatch {
  #quietSinceMs: number | undefined;
  #shown = false;

  reset(): void {
    this.#quietSinceMs = undefined;
    this.#shown = false;
  }

  /** Whoever still has time to think is told nothing: a muted microphone can wait until it is over. */
  tick(
    nowMs: number,
    level: number,
    hasText: boolean,
    mayThink: boolean,
  ): 'shown' | 'recovered' | null {
    if (hasText || level >= PRACTICE_SILENCE_LEVEL) {
      const wasShown = this.#shown;
      this.reset();
      return wasShown ? 'recovered' : null;
    }
    this.#quietSinceMs ??= nowMs;
    if (this.#shown || mayThink || nowMs - this.#quietSinceMs < PRACTICE_SILENCE_HINT_MS)
      return null;
    this.#shown = true;
    return 'shown';
  }
}
