import { DEFAULT_HYSTERESIS_CONFIG } from '#shared/audio/hysteresis';
import { SAMPLE_RATE, VAD_WINDOW_SAMPLES } from '#shared/audio/units';
import { type Models, VAD_CONTEXT, VAD_STATE_SIZE } from './models';

/** Through a long silence the model's state drifts, and it would miss the next soft onset. */
const FORGET_AFTER_QUIET_SAMPLES = 2 * SAMPLE_RATE;

/** What the speech model remembers of one unbroken stretch of a channel. */
export class SpeechMemory {
  #state: Float32Array = new Float32Array(VAD_STATE_SIZE);
  #context = new Float32Array(VAD_CONTEXT);
  #quietSamples = 0;

  /** Gives the probability of speech in the next window. */
  async hear(models: Models, window: Float32Array): Promise<number> {
    const input = new Float32Array(VAD_CONTEXT + VAD_WINDOW_SAMPLES);
    input.set(this.#context);
    input.set(window, VAD_CONTEXT);
    const { prob, state } = await models.speech(input, this.#state);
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
