import type { AudioFrameOrigin } from '#shared/audio/audio-origin';
import type { LedgerBounds } from '#shared/audio/audio-source-ledger';

export interface Evidenced {
  readonly origin: AudioFrameOrigin;
  readonly evidenceEpoch: number;
}

/** Keeps the newest evidence of one capture stream under one epoch, in the order of capture. */
export class EvidenceShelf<Item extends Evidenced> {
  readonly #bounds: Required<LedgerBounds>;
  /** By the first sample of each. */
  readonly #items = new Map<number, Item>();
  #newest: Item | undefined;

  constructor(bounds: Required<LedgerBounds>) {
    this.#bounds = bounds;
  }

  get size(): number {
    return this.#items.size;
  }

  get sourceEpoch(): number | undefined {
    return this.#newest?.origin.sourceEpoch;
  }

  get evidenceEpoch(): number | undefined {
    return this.#newest?.evidenceEpoch;
  }

  /** What lies before it counts as forgotten. */
  get oldestSample(): number {
    return (this.#newest?.origin.endSample ?? 0) - this.#bounds.maxSamples;
  }

  at(beginSample: number): Item | undefined {
    return this.#items.get(beginSample);
  }

  all(): Item[] {
    return [...this.#items.values()];
  }

  clear(): void {
    this.#items.clear();
    this.#newest = undefined;
  }

  /** An item of newer epochs replaces everything; one that goes back in any way is refused. */
  put(item: Item): boolean {
    const newest = this.#newest;
    if (newest) {
      const steps = [
        item.origin.sourceEpoch - newest.origin.sourceEpoch,
        item.evidenceEpoch - newest.evidenceEpoch,
      ];
      if (steps.some((step) => step < 0)) return false;
      if (steps.some((step) => step > 0)) this.clear();
      else if (item.origin.beginSample < newest.origin.endSample) return false;
    }
    this.#items.set(item.origin.beginSample, item);
    this.#newest = item;
    for (const [begin, { origin }] of this.#items) {
      if (origin.endSample > this.oldestSample && this.size <= this.#bounds.maxEntries) break;
      this.#items.delete(begin);
    }
    return true;
  }
}
