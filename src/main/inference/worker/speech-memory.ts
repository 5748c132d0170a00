import { DEFAULT_HYSTERESIS_CONFIG } from '#shared/audio/hysteresis';
import { peakOf } from '#shared/audio/samples';
import { SAMPLE_RATE, VAD_WINDOW_SAMPLES } from '#shared/audio/units';
import { clamp } from '#shared/base/clamp';
import { type Models, VAD_CONTEXT, VAD_STATE_SIZE } from './models';

/** Through a long silence the model's state drifts, and it would miss the next soft onset. */
const FORGET_AFTER_QUIET_SAMPLES = 2 * SAMPLE_RATE;

/** Speech with softer peaks is missed more and more. */
const CLEAR_PEAK = 0.02;
/**
 * What counts of the loudest sound a window later. After normal speech, 20 s pass before a gain: sooner,
 * it would raise voices far behind the interviewer while the candidate answers.
 */
const LOUDEST_KEPT = 0.995;

/** What the speech model remembers of one unbroken stretch of a channel. */
export class SpeechMemory {
  #loudest = 0;
  #state: Float32Array = new Float32Array(VAD_STATE_SIZE);
  #context = new Float32Array(VAD_CONTEXT);
  #quietSamples = 0;

  /** Gives the probability of speech in the next window. Soft sound is raised, up to `maxGain` times. */
  async hear(models: Models, window: Float32Array, maxGain = 1): Promise<number> {
    const input = new Float32Array(VAD_CONTEXT + VAD_WINDOW_SAMPLES);
    input.set(this.#context);
    input.set(window, VAD_CONTEXT);
    // By the loudest sound of late, so that the pauses between words stay pauses.
    this.#loudest = Math.max(peakOf(input), this.#loudest * LOUDEST_KEPT);
    const gain = clamp(CLEAR_PEAK / this.#loudest, 1, maxGain);
    const raised = input.map((sample) => sample * gain);
    const { prob, state } = await models.speech(raised, this.#state);
    this.#state = state;
    this.#context = window.slice(-VAD_CONTEXT);

    const isQuiet = prob >= 0 && prob < DEFAULT_HYSTERESIS_CONFIG.offProb;
    this.#quietSamples = isQuiet ? this.#quietSamples + VAD_WINDOW_SAMPLES : 0;
    if (this.#quietSamples >= FORGET_AFTER_QUIET_SAMPLES) {
      this.#state.fill(0);
      this.#context.fill(0);
      this.#quietSamples = 0;
    }
    return prob;
  }
}
