import {
  type AudioFrameOrigin,
  audioFrameOrigin,
  capturedAtMs,
  clockOffsetMs,
} from '#shared/audio/audio-origin';
import { SampleRing } from '#shared/audio/sample-ring';
import { ACOUSTIC_FRAME_SAMPLES } from '#shared/audio/units';

/** 2.52 s: the longest wait for a verdict, and the reference that the verdict needs. */
export const ACOUSTIC_HISTORY_SAMPLES = 40_320;
/** Stamps that wander further than one block can't align two channels. */
export const ACOUSTIC_CLOCK_JITTER_MS = 20;
const CLOCK_WINDOWS = 32;
const MAX_CHUNKS = 1024;

const offsetOf = (chunk: AudioFrameOrigin) => clockOffsetMs(chunk) ?? Number.NaN;

/** The newest audio of one channel, without a gap, and where it lies on the capture clock. */
export class AcousticTrack {
  readonly #ring = new SampleRing<Int16Array>(Int16Array, ACOUSTIC_HISTORY_SAMPLES);
  /** Those that still have samples in the ring. */
  readonly #chunks: AudioFrameOrigin[] = [];
  #offsets: number[] = [];
  #originMs: number | undefined;
  #arrivedAt = Number.NEGATIVE_INFINITY;

  /** When its sample 0 was captured; known once enough chunks in a row agree on that. */
  get originMs(): number | undefined {
    return this.#originMs;
  }

  get arrivedAt(): number {
    return this.#arrivedAt;
  }

  get start(): number {
    return this.end - this.#ring.length;
  }

  get end(): number {
    return this.#chunks.at(-1)?.endSample ?? 0;
  }

  continuesWith(chunk: AudioFrameOrigin): boolean {
    const last = this.#chunks.at(-1);
    if (!last) return true;
    const driftMs = this.#originMs === undefined ? 0 : offsetOf(chunk) - this.#originMs;
    return (
      chunk.beginSample === last.endSample &&
      chunk.sourceEpoch === last.sourceEpoch &&
      Math.abs(driftMs) <= ACOUSTIC_CLOCK_JITTER_MS
    );
  }

  append(pcm: Int16Array, chunk: AudioFrameOrigin, now: number): void {
    const chunks = this.#chunks;
    this.#ring.write(pcm);
    this.#arrivedAt = now;
    chunks.push(chunk);
    while (chunks.length > MAX_CHUNKS || (chunks[0] && chunks[0].endSample <= this.start)) {
      chunks.shift();
    }
    this.#originMs ??= this.#learnClock(offsetOf(chunk));
  }

  /** Nothing when any of the samples is no longer there, or not yet. */
  slice(start: number, length: number): Int16Array | undefined {
    if (start < this.start || start + length > this.end) return undefined;
    return this.#ring.read(start - this.start, length);
  }

  /** A block is timed by the chunk that brought its last sample. */
  originOfBlock(begin: number): AudioFrameOrigin | undefined {
    const end = begin + ACOUSTIC_FRAME_SAMPLES;
    const chunk = this.#chunks.findLast((one) => one.beginSample < end && one.endSample >= end);
    return chunk && audioFrameOrigin(chunk.sourceEpoch, begin, end, capturedAtMs(chunk, end));
  }

  #learnClock(offsetMs: number): number | undefined {
    this.#offsets = [...this.#offsets, offsetMs].slice(-CLOCK_WINDOWS);
    if (this.#offsets.length < CLOCK_WINDOWS) return undefined;
    const sorted = this.#offsets.toSorted((a, b) => a - b);
    if (Math.max(...sorted) - Math.min(...sorted) > ACOUSTIC_CLOCK_JITTER_MS) return undefined;
    const [lower = 0, upper = 0] = sorted.slice(CLOCK_WINDOWS / 2 - 1);
    return (lower + upper) / 2;
  }
}
