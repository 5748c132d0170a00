import { rmsOf } from '#shared/audio/samples';
import { SAMPLES_PER_MS } from '#shared/audio/units';
import { type AudioPiece, joinSamples } from '../audio-queue';

/** Even a weak syllable has a moment this loud beside the loudest speech. A quiet room has none. */
const SPEECH_SHARE = 0.05;
const MOMENT_SAMPLES = 20 * SAMPLES_PER_MS;
/** For each frame: a bang is forgotten after a minute or two of speech. */
const FADE = 0.998;

/** A short syllable. Less is the end of a word whose beginning was recognised. */
const SHORTEST_LOSS_SAMPLES = 150 * SAMPLES_PER_MS;

/** Knows how loud the speech of a channel is, and so how much of some lost audio was speech. */
export class SpeechLevel {
  #loudest = 0;

  note(frame: Int16Array): void {
    this.#loudest = Math.max(this.#loudest * FADE, rmsOf(frame));
  }

  /** From the first moment of speech to the last. */
  spokenSamples(audio: readonly AudioPiece[]): number {
    const pcm = joinSamples(audio);
    let begin = pcm.length;
    let end = 0;
    for (let at = 0; at < pcm.length; at += MOMENT_SAMPLES) {
      const moment = pcm.subarray(at, at + MOMENT_SAMPLES);
      if (rmsOf(moment) < this.#loudest * SPEECH_SHARE) continue;
      begin = Math.min(begin, at);
      end = at + moment.length;
    }
    return end - begin > SHORTEST_LOSS_SAMPLES ? end - begin : 0;
  }
}
