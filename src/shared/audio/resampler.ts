import { FULL_SCALE, SAMPLE_RATE } from '#shared/audio/units';

/** At the output's rate; a faster source needs as many more. */
const TAPS_PER_PHASE = 64;
/** The highest pitch that 16 kHz can carry. */
const CUTOFF_HZ = 8000;
/** Puts what lies beyond the cut-off more than 80 dB down. */
const KAISER_BETA = 8;

function greatestCommonDivisor(a: number, b: number): number {
  return b === 0 ? a : greatestCommonDivisor(b, a % b);
}

/** The modified Bessel function of the first kind and order 0. */
function besselI0(x: number): number {
  let sum = 1;
  let term = 1;
  for (let k = 1; k < 50 && term >= 1e-12 * sum; k++) {
    term *= (x * x) / 4 / (k * k);
    sum += term;
  }
  return sum;
}

function sinc(x: number): number {
  return x === 0 ? 1 : Math.sin(Math.PI * x) / (Math.PI * x);
}

/** One low-pass filter for each position that an output can have between two source samples. */
function designPhases(count: number, half: number, srcRate: number): Float64Array[] {
  const cutoff = Math.min(CUTOFF_HZ, 0.45 * srcRate) / srcRate;
  const middle = besselI0(KAISER_BETA);
  return Array.from({ length: count }, (_, phase) => {
    const taps = Float64Array.from({ length: 2 * half }, (_, tap) => {
      const distance = tap - (half - 1) - phase / count;
      const reach = distance / half;
      if (Math.abs(reach) >= 1) return 0;
      const window = besselI0(KAISER_BETA * Math.sqrt(1 - reach * reach)) / middle;
      return 2 * cutoff * sinc(2 * cutoff * distance) * window;
    });
    const gain = taps.reduce((sum, tap) => sum + tap, 0);
    return taps.map((tap) => tap / gain);
  });
}

/** Brings a stream of 16-bit samples to another rate, the same however it is cut into chunks. */
export class Resampler {
  /** With each output the position moves by `#step / #phases.length` source samples. */
  readonly #step: number;
  /** None where the rates are equal. */
  readonly #phases: Float64Array[];
  readonly #span: number;
  /** The source from the first sample on that the next output needs. */
  #history = new Float64Array();
  #historyLength = 0;
  #phase = 0;

  constructor(srcRate: number, dstRate = SAMPLE_RATE) {
    if (![srcRate, dstRate].every((rate) => Number.isInteger(rate) && rate > 0)) {
      throw new RangeError('Resampler: sample rates must be positive integers');
    }
    const divisor = greatestCommonDivisor(srcRate, dstRate);
    const half = Math.ceil((TAPS_PER_PHASE / 2) * Math.max(1, srcRate / dstRate));
    this.#step = srcRate / divisor;
    this.#span = 2 * half;
    this.#phases = srcRate === dstRate ? [] : designPhases(dstRate / divisor, half, srcRate);
    this.reset();
  }

  reset(): void {
    this.#history = new Float64Array(this.#span - 1);
    this.#historyLength = this.#span - 1;
    this.#phase = 0;
  }

  /** Gives what has become computable with this chunk, from −1 to 1. */
  process(input: Int16Array): Float32Array {
    const phases = this.#phases;
    if (phases.length === 0) return Float32Array.from(input, (sample) => sample / FULL_SCALE);

    const source = this.#append(input);
    const starts = this.#historyLength - this.#span + 1;
    const count = Math.ceil((starts * phases.length - this.#phase) / this.#step);
    const output = new Float32Array(Math.max(0, count));
    let start = 0;
    let phase = this.#phase;
    for (let k = 0; k < output.length; k++) {
      output[k] = weigh(source, start, phases[phase] as Float64Array);
      phase += this.#step;
      start += Math.floor(phase / phases.length);
      phase %= phases.length;
    }
    source.copyWithin(0, start, this.#historyLength);
    this.#historyLength -= start;
    this.#phase = phase;
    return output;
  }

  #append(input: Int16Array): Float64Array {
    const kept = this.#historyLength;
    if (this.#history.length < kept + input.length) {
      const larger = new Float64Array(this.#span + input.length);
      larger.set(this.#history.subarray(0, kept));
      this.#history = larger;
    }
    const history = this.#history;
    for (let i = 0; i < input.length; i++) history[kept + i] = (input[i] ?? 0) / FULL_SCALE;
    this.#historyLength += input.length;
    return history;
  }
}

function weigh(source: Float64Array, start: number, taps: Float64Array): number {
  let sum = 0;
  for (let j = 0; j < taps.length; j++) sum += (source[start + j] ?? 0) * (taps[j] ?? 0);
  return sum;
}
