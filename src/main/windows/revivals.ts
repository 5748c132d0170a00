/** A page that dies this often within a minute would die of its next load too. */
const MAX_REVIVALS = 3;
const REVIVAL_PERIOD_MS = 60_000;

/** Counts the deaths of a page, to know when loading it again has become hopeless. */
export class Revivals {
  #deathsAtMs: number[] = [];

  /** Notes a death, and says whether another load is worth it. */
  isWorthwhile(nowMs: number): boolean {
    this.#deathsAtMs = this.#deathsAtMs.filter((atMs) => nowMs - atMs < REVIVAL_PERIOD_MS);
    this.#deathsAtMs.push(nowMs);
    return this.#deathsAtMs.length <= MAX_REVIVALS;
  }
}
