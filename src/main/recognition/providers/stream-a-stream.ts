import { SAMPLE_RATE, SAMPLES_PER_MS } from '#shared/audio/units';
import { type AudioPiece, AudioQueue } from '../audio-queue';
import type { UnacknowledgedAudio } from './session';

const MAX_UNACKNOWLEDGED_SAMPLES = 30 * SAMPLE_RATE;

/** The audio written to stream-a. It is kept until a final sentence ends after it. */
export class WrittenStream {
  readonly #kept = new AudioQueue();
  #written = 0;
  #acknowledged = 0;

  /** How many samples were written, keep-alives included: the provider's times count them too. */
  get position(): number {
    return this.#written;
  }

  append(frame: AudioPiece): void {
    this.#written += frame.pcm.length;
    this.#kept.push(frame);
    this.#kept.keepNewest(MAX_UNACKNOWLEDGED_SAMPLES);
  }

  /** Only moves forward, and never beyond what was written. */
  acknowledge(endMs: number): void {
    const end = Math.min(this.#written, Math.round(endMs) * SAMPLES_PER_MS);
    this.#acknowledged = Math.max(this.#acknowledged, end);
    this.#kept.keepNewest(this.#written - this.#acknowledged);
  }

  takeUnacknowledged(): UnacknowledgedAudio {
    const start = this.#written - this.#kept.samples;
    const droppedSamples = start - this.#acknowledged;
    this.#acknowledged = this.#written;
    return { audio: this.#kept.take(), startMs: start / SAMPLES_PER_MS, droppedSamples };
  }
}
