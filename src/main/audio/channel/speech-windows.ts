import type { SttChannel } from '#shared/audio/channel';
import { SAMPLES_PER_MS, VAD_WINDOW_SAMPLES } from '#shared/audio/units';
import type { InferenceHost } from '../../inference/index';

/** Words that wait longer for the model come too late to be answered. */
const DEFAULT_MAX_VAD_LAG_MS = 2000;
const RMS_SPEECH_PROB = 0.9;
const RMS_SILENCE_PROB = 0.1;

export type SpeechModel = Pick<InferenceHost, 'degraded' | 'pushFrame' | 'reset'>;

export interface JudgedWindow {
  readonly beginSample: number;
  readonly endSample: number;
  readonly prob: number;
  readonly rms: number;
}

export interface SpeechWindowOptions {
  readonly channel: SttChannel;
  readonly host: SpeechModel;
  /** From this level on, a window is speech when there is no probability for it. */
  readonly rmsThreshold: number;
  readonly maxVadLagMs?: number;
}

/**
 * Gives each 32 ms of one capture stream a probability of speech, in order: the model's, or one by
 * loudness where the model is away or late. The model's answers are matched by counting, so every
 * window that it was sent has to be accounted for.
 */
export class SpeechWindows {
  readonly #options: SpeechWindowOptions;
  readonly #onJudged: (window: JudgedWindow) => void;
  readonly #maxWaiting: number;
  #squares = 0;
  #fill = 0;
  /** The levels of the windows that wait for the model, oldest first. */
  #waiting: number[] = [];
  /** Answers still to come for windows that couldn't wait for them. */
  #lateAnswers = 0;
  #judgedSamples = 0;
  #hostIsInStep = false;
  #isClosed = false;

  constructor(options: SpeechWindowOptions, onJudged: (window: JudgedWindow) => void) {
    const { maxVadLagMs = DEFAULT_MAX_VAD_LAG_MS } = options;
    this.#options = options;
    this.#onJudged = onJudged;
    this.#maxWaiting = Math.max(1, Math.round((maxVadLagMs * SAMPLES_PER_MS) / VAD_WINDOW_SAMPLES));
  }

  get judgedSamples(): number {
    return this.#judgedSamples;
  }

  push(samples: Float32Array): void {
    const { channel, host } = this.#options;
    const byModel = !host.degraded;
    if (!byModel) {
      this.judgeAllByLoudness();
    } else if (!this.#hostIsInStep) {
      // The host's windows and ours have to begin at the same sample.
      const rest = this.#fill;
      if (rest > 0) this.#judgeByLoudness(this.#endWindow(), rest);
      host.reset(channel);
    }
    this.#hostIsInStep = byModel;
    if (this.#isClosed) return;
    if (byModel && samples.length > 0) host.pushFrame(channel, samples);

    for (const sample of samples) {
      this.#squares += sample * sample;
      if (++this.#fill < VAD_WINDOW_SAMPLES) continue;
      if (byModel) this.#waiting.push(this.#endWindow());
      else this.#judgeByLoudness(this.#endWindow());
    }
    for (const rms of this.#waiting.splice(0, this.#waiting.length - this.#maxWaiting)) {
      this.#lateAnswers++;
      this.#judgeByLoudness(rms);
    }
  }

  takeAnswers(probs: Iterable<number>): void {
    for (const prob of probs) {
      if (this.#lateAnswers > 0) {
        this.#lateAnswers--;
        continue;
      }
      const rms = this.#waiting.shift();
      if (rms === undefined) return;
      this.#judge(Number.isFinite(prob) ? prob : 0, rms, VAD_WINDOW_SAMPLES);
    }
  }

  /** The model will never answer for so many samples: their time passes without a verdict. */
  skip(samples: number): void {
    const windows = Math.round(samples / VAD_WINDOW_SAMPLES);
    const judgedAlready = Math.min(windows, this.#lateAnswers);
    this.#lateAnswers -= judgedAlready;
    const skipped = this.#waiting.splice(0, windows - judgedAlready);
    this.#judgedSamples += skipped.length * VAD_WINDOW_SAMPLES;
  }

  judgeAllByLoudness(): void {
    this.#lateAnswers = 0;
    for (const rms of this.#waiting.splice(0)) this.#judgeByLoudness(rms);
  }

  /** The stream has ended, perhaps in the middle of a call: nothing more of it is told. */
  close(): void {
    this.#isClosed = true;
  }

  #endWindow(): number {
    const rms = Math.sqrt(this.#squares / this.#fill);
    this.#squares = 0;
    this.#fill = 0;
    return rms;
  }

  #judgeByLoudness(rms: number, samples = VAD_WINDOW_SAMPLES): void {
    const prob = rms >= this.#options.rmsThreshold ? RMS_SPEECH_PROB : RMS_SILENCE_PROB;
    this.#judge(prob, rms, samples);
  }

  #judge(prob: number, rms: number, samples: number): void {
    if (this.#isClosed) return;
    const beginSample = this.#judgedSamples;
    this.#judgedSamples += samples;
    this.#onJudged({ beginSample, endSample: this.#judgedSamples, prob, rms });
  }
}
