/** Whether the answer to a request may still be shown. */
type StillWanted = () => boolean;

/**
 * Guards a view against late answers: those for another user, for a view that has closed, and those
 * that a newer request of the same kind has overtaken.
 */
export class AsyncViewScope {
  readonly #isIdentityCurrent: () => boolean;
  readonly #lanes = new Map<string, number>();
  #epoch = 0;
  #active = true;

  constructor(isIdentityCurrent: () => boolean) {
    this.#isIdentityCurrent = isIdentityCurrent;
  }

  activate(): void {
    this.#turn(true);
  }

  dispose(): void {
    this.#turn(false);
  }

  /** Holds until the view closes or belongs to somebody else. */
  capture(): StillWanted {
    const epoch = this.#epoch;
    return () => this.#active && epoch === this.#epoch && this.#isIdentityCurrent();
  }

  /** Holds as `capture` does, and only until the next request of this lane. */
  begin(lane: string): StillWanted {
    const captured = this.capture();
    const revision = (this.#lanes.get(lane) ?? 0) + 1;
    this.#lanes.set(lane, revision);
    return () => captured() && this.#lanes.get(lane) === revision;
  }

  #turn(active: boolean): void {
    this.#epoch += 1;
    this.#active = active;
    this.#lanes.clear();
  }
}
