import { rmsOf } from '#shared/audio/samples';
import { SAMPLES_PER_MS } from '#shared/audio/units';
import { clamp } from '#shared/base/clamp';
import { type AudioPiece, joinSamples } from '../audio-queue';

/** Even a weak syllable has a moment this loud beside the loudest speech. A quiet room has none. */
const SPEECH_SHARE = 0.05;
/** A noisy room has none that is twice as loud as the room itself. */
const ABOVE_ROOM = 2;
/** What is this loud is speech, though nothing quieter has been heard yet. */
const SURE_SHARE = 0.25;
const MOMENT_SAMPLES = 20 * SAMPLES_PER_MS;
/** For each frame: a bang, or a quieter room, is forgotten after a minute or two of speech. */
const FADE = 0.998;

/** A short syllable. Less is the end of a word whose beginning was recognised. */
const SHORTEST_LOSS_SAMPLES = 150 * SAMPLES_PER_MS;

/** Knows how loud a channel's speech and its room are, and so how much of some lost audio was speech. */
export class SpeechLevel {
  #loudest = 0;
  #quietest = 1;

  note(frame: Int16Array): void {
    const level = rmsOf(frame);
    // No room is that quiet: somebody has switched the sound off.
    if (level === 0) return;
    this.#loudest = Math.max(this.#loudest * FADE, level);
    this.#quietest = Math.min(this.#quietest / FADE, level);
  }

  /** From the first moment of speech to the last. */
  spokenSamples(audio: readonly AudioPiece[]): number {
    const pcm = joinSamples(audio);
    const speech = clamp(
      this.#quietest * ABOVE_ROOM,
      this.#loudest * SPEECH_SHARE,
      this.#loudest * SURE_SHARE,
    );
    let begin = pcm.length;
    let end = 0;
    for (let at = 0; at < pcm.length; at += MOMENT_SAMPLES) {
      const moment = pcm.subarray(at, at + MOMENT_SAMPLES);
      if (rmsOf(moment) < speech) continue;
      begin = Math.min(begin, at);
      end = at + moment.length;
    }
    return end - begin > SHORTEST_LOSS_SAMPLES ? end - begin : 0;
  }
}
