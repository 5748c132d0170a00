import { complexArray, fft400Complex, N_BINS, N_FFT } from '#shared/audio/fft400';
import { SAMPLE_RATE } from '#shared/audio/units';

/** The end-of-turn model was trained on features of exactly this recipe; no number here is free. */
export const N_MELS = 80;
export const N_FRAMES = 800;
const HOP = 160;
const N_SAMPLES = N_FRAMES * HOP;
const VARIANCE_FLOOR = 1e-7;
const ENERGY_FLOOR = 1e-10;
/** In powers of ten below the loudest value. */
const RANGE = 8;

/** The mel scale is linear up to here, and logarithmic from here on. */
const KNEE_HZ = 1000;
const KNEE_MEL = 15;
const LOG_STEP = Math.log(6.4) / 27;

/** A triangle over the bins from `start` on. */
interface MelFilter {
  readonly start: number;
  readonly weights: Float64Array;
}

function hertzOf(mel: number): number {
  return mel < KNEE_MEL ? (mel * 200) / 3 : KNEE_HZ * Math.exp(LOG_STEP * (mel - KNEE_MEL));
}

function buildMelFilters(): MelFilter[] {
  const topMel = KNEE_MEL + Math.log(SAMPLE_RATE / 2 / KNEE_HZ) / LOG_STEP;
  const edge = (at: number) => hertzOf((topMel * at) / (N_MELS + 1));
  return Array.from({ length: N_MELS }, (_, band) => {
    const [left, centre, right] = [edge(band), edge(band + 1), edge(band + 2)];
    const weights = Float64Array.from({ length: N_BINS }, (_, bin) => {
      const hertz = (bin * SAMPLE_RATE) / N_FFT;
      const height = Math.min((hertz - left) / (centre - left), (right - hertz) / (right - centre));
      return (Math.max(0, height) * 2) / (right - left);
    });
    const counts = (weight: number) => weight > 0;
    const start = weights.findIndex(counts);
    return { start, weights: weights.slice(start, weights.findLastIndex(counts) + 1) };
  });
}

/** Turns the last 8 s of audio into what the end-of-turn model reads. */
export class LogMel8s {
  readonly #filters = buildMelFilters();
  readonly #hann = Float64Array.from(
    { length: N_FFT },
    (_, at) => 0.5 - 0.5 * Math.cos((2 * Math.PI * at) / N_FFT),
  );
  readonly #wave = new Float32Array(N_SAMPLES);
  /** Frames are real, so two of them share one complex transform. */
  readonly #pair = complexArray(N_FFT);
  readonly #firstPower = new Float64Array(N_BINS);
  readonly #secondPower = new Float64Array(N_BINS);

  /** Gives 80 bands of 800 frames, band by band. */
  compute(audio16k: Float32Array): Float32Array {
    this.#normalise(audio16k.subarray(-N_SAMPLES));
    const features = new Float32Array(N_MELS * N_FRAMES);
    let loudest = Number.NEGATIVE_INFINITY;
    for (let frame = 0; frame < N_FRAMES; frame += 2) {
      this.#cut(frame, this.#pair.re);
      this.#cut(frame + 1, this.#pair.im);
      this.#transformPair();
      loudest = Math.max(
        loudest,
        this.#writeBands(this.#firstPower, features, frame),
        this.#writeBands(this.#secondPower, features, frame + 1),
      );
    }
    for (let at = 0; at < features.length; at++) {
      features[at] = (Math.max(features[at] ?? 0, loudest - RANGE) + 4) / 4;
    }
    return features;
  }

  #normalise(audio: Float32Array): void {
    const wave = this.#wave.fill(0);
    wave.set(audio, N_SAMPLES - audio.length);
    let sum = 0;
    for (let at = 0; at < N_SAMPLES; at++) sum += wave[at] ?? 0;
    const mean = sum / N_SAMPLES;
    let squares = 0;
    for (let at = 0; at < N_SAMPLES; at++) squares += ((wave[at] ?? 0) - mean) ** 2;
    const deviation = Math.sqrt(squares / N_SAMPLES + VARIANCE_FLOOR);
    for (let at = 0; at < N_SAMPLES; at++) wave[at] = ((wave[at] ?? 0) - mean) / deviation;
  }

  /** A frame is centred on its sample; beyond its ends the audio is mirrored. */
  #cut(frame: number, into: Float64Array): void {
    const last = N_SAMPLES - 1;
    for (let i = 0; i < N_FFT; i++) {
      const at = Math.abs(frame * HOP - N_FFT / 2 + i);
      into[i] = (this.#wave[at > last ? 2 * last - at : at] ?? 0) * (this.#hann[i] ?? 0);
    }
  }

  /** What is symmetric in the common spectrum is the first frame's, the rest the second's. */
  #transformPair(): void {
    const { re, im } = fft400Complex(this.#pair);
    for (let bin = 0; bin < N_BINS; bin++) {
      const mirror = (N_FFT - bin) % N_FFT;
      const binRe = re[bin] ?? 0;
      const binIm = im[bin] ?? 0;
      const mirrorRe = re[mirror] ?? 0;
      const mirrorIm = im[mirror] ?? 0;
      this.#firstPower[bin] = ((binRe + mirrorRe) ** 2 + (binIm - mirrorIm) ** 2) / 4;
      this.#secondPower[bin] = ((binIm + mirrorIm) ** 2 + (binRe - mirrorRe) ** 2) / 4;
    }
  }

  /** Gives the largest value that it wrote. */
  #writeBands(power: Float64Array, features: Float32Array, frame: number): number {
    let loudest = Number.NEGATIVE_INFINITY;
    let at = frame;
    for (const { start, weights } of this.#filters) {
      let energy = 0;
      for (let i = 0; i < weights.length; i++) {
        energy += (weights[i] ?? 0) * (power[start + i] ?? 0);
      }
      const value = Math.log10(Math.max(energy, ENERGY_FLOOR));
      features[at] = value;
      loudest = Math.max(loudest, value);
      at += N_FRAMES;
    }
    return loudest;
  }
}
