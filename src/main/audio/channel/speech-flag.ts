/** Whether a channel is in speech, and the telling of each change. */
export class SpeechFlag {
  readonly #tell: (active: boolean, isStale: () => boolean) => void;
  #active = false;
  #told = false;
  #batches = 0;

  /** Whoever is told first may change the flag again; the others then ask `isStale`. */
  constructor(tell: (active: boolean, isStale: () => boolean) => void) {
    this.#tell = tell;
  }

  get active(): boolean {
    return this.#active;
  }

  set(active: boolean): void {
    this.#active = active;
    if (this.#batches === 0) this.#report();
  }

  /** Reports only the outcome of all the changes that `run` makes. */
  batch(run: () => void): void {
    this.#batches++;
    try {
      run();
    } finally {
      if (--this.#batches === 0) this.#report();
    }
  }

  #report(): void {
    const active = this.#active;
    if (active === this.#told) return;
    this.#told = active;
    this.#tell(active, () => this.#active !== active || this.#told !== active);
  }
}
