/** The newest samples of a stream, in an array that is made once. */
export class SampleRing<Samples extends Int16Array | Float32Array> {
  /**
   * Kept so that `read` can make copies of the same array type.
   */
  readonly #make: new (
    length: number,
  ) => Samples;
  readonly #ring: Samples;
  #writeAt = 0;
  #length = 0;

  constructor(make: new (length: number) => Samples, capacity: number) {
    this.#make = make;
    this.#ring = new make(capacity);
  }

  get length(): number {
    return this.#length;
  }

  write(samples: Samples): void {
    const capacity = this.#ring.length;
    // Of more samples than fit, only the newest count.
    const kept = samples.subarray(-capacity);
    const untilWrap = capacity - this.#writeAt;
    this.#ring.set(kept.subarray(0, untilWrap), this.#writeAt);
    // What didn't fit before the end goes to the front; this part is empty when nothing wraps.
    this.#ring.set(kept.subarray(untilWrap));
    this.#writeAt = (this.#writeAt + kept.length) % capacity;
    this.#length = Math.min(capacity, this.#length + kept.length);
  }

  /** A copy of samples that it holds, counted from the oldest. */
  read(from = 0, length = this.#length): Samples {
    const capacity = this.#ring.length;
    // Adding the capacity keeps the remainder from being negative. With capacity 4, a full ring
    // and `#writeAt` 2, `from` 1 gives (2 − 4 + 1 + 4) % 4 = 3.
    const begin = (this.#writeAt - this.#length + from + capacity) % capacity;
    const head = this.#ring.subarray(begin, begin + length);
    const copy = new this.#make(length);
    copy.set(head);
    copy.set(this.#ring.subarray(0, length - head.length), head.length);
    return copy;
  }

  clear(): void {
    this.#ring.fill(0);
    this.#writeAt = 0;
    this.#length = 0;
  }
}
