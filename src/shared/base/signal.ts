/** Tells everybody who listens, in the order in which they came; one that fails stops no other. */
export class Signal<T> {
  readonly #listeners = new Set<(value: T) => void>();
  readonly #failureLine: string;

  constructor(failureLine: string) {
    this.#failureLine = failureLine;
  }

  on(listener: (value: T) => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  raise(value: T): void {
    for (const listener of [...this.#listeners]) {
      try {
        listener(value);
      } catch (error) {
        console.error(this.#failureLine, error);
      }
    }
  }
}
