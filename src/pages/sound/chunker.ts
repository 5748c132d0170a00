import { Resampler } from '#shared/audio/resampler';
import { floatToInt16 } from '#shared/audio/samples';
import { CHUNK_SAMPLES } from '#shared/audio/sound-page';
import { SAMPLES_PER_MS } from '#shared/audio/units';

/** What a device delivers at once. */
export interface Piece {
  readonly channels: readonly Float32Array[];
  readonly rate: number;
  /** When its first sample was captured, on a clock of the device's own. */
  readonly beginMs: number;
}

interface Chunk {
  readonly pcm: Int16Array;
  /** How long ago its last sample was captured. */
  readonly ageMs: number;
}

function mixDown(channels: Piece['channels']): Float32Array {
  const mono = new Float32Array(channels[0]?.length ?? 0);
  for (const channel of channels) {
    for (let at = 0; at < mono.length; at++) {
      mono[at] = (mono[at] ?? 0) + (channel[at] ?? 0) / channels.length;
    }
  }
  return mono;
}

/** Turns what one device delivers into mono chunks of one rate and length. */
export class Chunker {
  #source: { rate: number; resampler: Resampler } | undefined;
  readonly #waiting: number[] = [];
  /** How far the stopwatch is ahead of the device's clock, as told by the piece that came quickest. */
  #leadMs = Number.POSITIVE_INFINITY;

  /** Gives the chunks that a piece completes. */
  take({ channels, rate, beginMs }: Piece, stopwatchMs: number): Chunk[] {
    // A radio headset changes its rate when a call begins.
    if (this.#source?.rate !== rate) this.#source = { rate, resampler: new Resampler(rate) };
    const mono = floatToInt16(mixDown(channels));
    this.#waiting.push(...this.#source.resampler.process(mono));

    const leadMs = stopwatchMs - (beginMs + (1000 * mono.length) / rate);
    this.#leadMs = Math.min(this.#leadMs, leadMs);
    const chunks: Chunk[] = [];
    while (this.#waiting.length >= CHUNK_SAMPLES) {
      const pcm = floatToInt16(this.#waiting.splice(0, CHUNK_SAMPLES));
      chunks.push({ pcm, ageMs: leadMs - this.#leadMs + this.#waiting.length / SAMPLES_PER_MS });
    }
    return chunks;
  }
}
