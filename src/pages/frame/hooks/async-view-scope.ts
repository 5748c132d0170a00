/** Whether the answer to a request may still be shown. */
type StillWanted = () => boolean;

/**
 * Guards a view against late answers: those for another user, for a view that has closed, and those
 * that a newer request of the same kind has overtaken.
 */
export class AsyncViewScope {
  readonly #isIdentityCurrent: () => boolean;
  readonly #revisions = new Map<string, number>();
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

  /** Holds as `capture` does, and only until the next request of this kind. */
  begin(kind: string): StillWanted {
    const captured = this.capture();
    const revision = (this.#revisions.get(kind) ?? 0) + 1;
    this.#revisions.set(kind, revision);
    return () => captured() && this.#revisions.get(kind) === revision;
  }

  #turn(active: boolean): void {
    this.#epoch += 1;
    this.#active = active;
    this.#revisions.clear();
  }
}
