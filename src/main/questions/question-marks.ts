import type { QuestionMarkEvent } from '#shared/recognition/transcript-event';

/** Which sentences of the transcript are shown as a question, or as one in the making. */
export class QuestionMarks {
  readonly #emit: (mark: QuestionMarkEvent) => void;
  readonly #rounds = new Map<string, number>();
  #candidates = new Set<string>();

  constructor(emit: (mark: QuestionMarkEvent) => void) {
    this.#emit = emit;
  }

  showCandidate(keys: readonly string[]): void {
    this.#clearAllBut(keys);
    this.#candidates = new Set(keys);
    for (const key of keys) this.#mark(key, 'candidate');
  }

  clear(keys: readonly string[]): void {
    for (const key of keys) {
      this.#candidates.delete(key);
      this.#mark(key, 'cleared');
    }
  }

  commit(keys: readonly string[], round: number): void {
    this.#clearAllBut(keys);
    this.#candidates.clear();
    this.grow(keys, round);
  }

  /** Backwards, since the transcript cuts off what follows a marked sentence. */
  grow(keys: readonly string[], round: number): void {
    for (const key of keys.toReversed()) {
      if (this.#rounds.get(key) === round) continue;
      this.#rounds.set(key, round);
      this.#mark(key, 'committed', round);
    }
  }

  /** A mark is lost with the words that had it, when another partial replaces them. */
  repeat(key: string): void {
    const round = this.#rounds.get(key);
    if (round !== undefined) this.#mark(key, 'committed', round);
    else if (this.#candidates.has(key)) this.#mark(key, 'candidate');
  }

  #clearAllBut(keys: readonly string[]): void {
    this.clear([...this.#candidates].filter((key) => !keys.includes(key)));
  }

  #mark(key: string, state: QuestionMarkEvent['state'], round = 0): void {
    this.#emit({ type: 'question', key, round, state });
  }
}
