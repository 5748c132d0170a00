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
  /** For each write, its end in the stream, and when it came. */
  readonly #writes: { endMs: number; cameAtMs: number }[] = [];

  noteWrite(endSample: number, cameAtMs: number): void {
    const endMs = endSample / SAMPLES_PER_MS;
    this.#writes.push({ endMs, cameAtMs });
    if ((this.#writes[0]?.endMs ?? endMs) < endMs - KEPT_MS) this.#writes.shift();
  }

  of(result: LaneResult): SpokenTime | undefined {
    const onsetsMs = onsetsOf(result).map((sample) => sample / SAMPLES_PER_MS);
    // Where the provider gives no times, its words may still have some.
    const own = result.sourceTime === 'estimated' ? undefined : result;
    const beginMs = onsetsMs[0] ?? own?.beginMs;
    if (beginMs === undefined || this.#writes.length === 0) return undefined;
    const endMs = own?.endMs ?? (onsetsMs.at(-1) ?? beginMs) + LAST_WORD_MS;
    // The times are rough, and audio of another moment may lie right beside a word. So each end is
    // dated from inside its word.
    return {
      beginMs: beginMs + this.#aheadMs(beginMs + LAST_WORD_MS / 2),
      endMs: Math.max(beginMs, endMs) + this.#aheadMs(endMs - LAST_WORD_MS / 2),
    };
  }

  /** How far the clock was ahead of this position in the stream. */
  #aheadMs(streamMs: number): number {
    const later = this.#writes.filter(({ endMs }) => endMs >= streamMs);
    const dated = later.length > 0 ? later : this.#writes.slice(-1);
    // What a dead line has taken is sent again behind newer audio, and says nothing about that.
    const older = dated.findIndex(({ cameAtMs }, at) => cameAtMs < (dated[at - 1]?.cameAtMs ?? 0));
    if (older > 0) dated.length = older;
    return Math.min(...dated.map(({ endMs, cameAtMs }) => cameAtMs - endMs));
  }
}
