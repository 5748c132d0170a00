import { SAMPLES_PER_MS } from '#shared/audio/units';
import type { LaneResult, SpokenTime } from '#shared/recognition/lane-event';
import { onsetsOf } from '../word-starts';

/** No result reaches further back in its session's stream. */
const KEPT_MS = 60_000;
/** About how long a last word goes on of which only the beginning is known. */
const LAST_WORD_MS = 200;

/**
 * Tells when the words of one slot were spoken. Audio comes as soon as it is captured, or later and
 * then in one piece with what follows it: the write with the least delay dates all audio before it.
 */
export class SpokenTimes {
  /** For each write, its end in the stream, and how far the clock was ahead of that when it came. */
  readonly #writes: { endMs: number; aheadMs: number }[] = [];

  noteWrite(endSample: number, cameAtMs: number): void {
    const endMs = endSample / SAMPLES_PER_MS;
    this.#writes.push({ endMs, aheadMs: cameAtMs - endMs });
    if ((this.#writes[0]?.endMs ?? endMs) < endMs - KEPT_MS) this.#writes.shift();
  }

  of(result: LaneResult): SpokenTime | undefined {
    const onsetsMs = onsetsOf(result).map((sample) => sample / SAMPLES_PER_MS);
    // Where the provider gives no times, its words may still have some.
    const own = result.sourceTime === 'estimated' ? undefined : result;
    const beginMs = onsetsMs[0] ?? own?.beginMs;
    if (beginMs === undefined || this.#writes.length === 0) return undefined;
    const endMs = own?.endMs ?? (onsetsMs.at(-1) ?? beginMs) + LAST_WORD_MS;
    return { beginMs: this.#clockAt(beginMs), endMs: this.#clockAt(Math.max(beginMs, endMs)) };
  }

  #clockAt(streamMs: number): number {
    const later = this.#writes.filter(({ endMs }) => endMs >= streamMs);
    const dated = later.length > 0 ? later : this.#writes.slice(-1);
    return streamMs + Math.min(...dated.map(({ aheadMs }) => aheadMs));
  }
}
