/**
 * The Fourier transform of 400 values. That is no power of two, so it goes as 16 × 25, and each of
 * those as 4 × 4 and 5 × 5. One transform runs at a time: all share the working arrays.
 */

export const N_FFT = 400;
/** From 0 Hz to half the rate; the other bins mirror these. */
export const N_BINS = N_FFT / 2 + 1;

const N1 = 16;
const N2 = 25;

export interface ComplexArray {
  readonly re: Float64Array;
  readonly im: Float64Array;
}

export function complexArray(length: number): ComplexArray {
  return { re: new Float64Array(length), im: new Float64Array(length) };
}

/** A whole turn of the unit circle, clockwise, in so many steps. */
function twiddles(steps: number): ComplexArray {
  const angle = (step: number) => (2 * Math.PI * step) / steps;
  return {
    re: Float64Array.from({ length: steps }, (_, step) => Math.cos(angle(step))),
    im: Float64Array.from({ length: steps }, (_, step) => -Math.sin(angle(step))),
  };
}

/** A transform of `side × side` values. */
interface Square {
  readonly side: number;
  readonly ofSide: ComplexArray;
  readonly ofSquare: ComplexArray;
}

const square = (side: number): Square => ({
  side,
  ofSide: twiddles(side),
  ofSquare: twiddles(side * side),
});

const FOUR_BY_FOUR = square(4);
const FIVE_BY_FIVE = square(5);
const OF_400 = twiddles(N_FFT);
const halfway = complexArray(N_FFT);
const output = complexArray(N_FFT);
const scratch = complexArray(N2);

function rotate(values: ComplexArray, at: number, turns: ComplexArray, step: number): void {
  const re = values.re[at] ?? 0;
  const im = values.im[at] ?? 0;
  const cos = turns.re[step] ?? 0;
  const sin = turns.im[step] ?? 0;
  values.re[at] = re * cos - im * sin;
  values.im[at] = re * sin + im * cos;
}

/** The direct transform of a few values that lie `fromStride` apart, to places `toStride` apart. */
function dft(
  { re: cos, im: sin }: ComplexArray,
  { re: fromRe, im: fromIm }: ComplexArray,
  fromAt: number,
  fromStride: number,
  to: ComplexArray,
  toAt: number,
  toStride: number,
): void {
  const count = cos.length;
  for (let k = 0; k < count; k++) {
    let sumRe = 0;
    let sumIm = 0;
    for (let j = 0, step = 0; j < count; j++, step += step + k < count ? k : k - count) {
      const re = fromRe[fromAt + j * fromStride] ?? 0;
      const im = fromIm[fromAt + j * fromStride] ?? 0;
      sumRe += re * (cos[step] ?? 0) - im * (sin[step] ?? 0);
      sumIm += re * (sin[step] ?? 0) + im * (cos[step] ?? 0);
    }
    to.re[toAt + k * toStride] = sumRe;
    to.im[toAt + k * toStride] = sumIm;
  }
}

function dftSquare(
  { side, ofSide, ofSquare }: Square,
  from: ComplexArray,
  fromAt: number,
  fromStride: number,
  to: ComplexArray,
  toAt: number,
  toStride: number,
): void {
  for (let row = 0; row < side; row++) {
    dft(ofSide, from, fromAt + row * fromStride, side * fromStride, scratch, row * side, 1);
    for (let k = 1; k < side; k++) rotate(scratch, row * side + k, ofSquare, row * k);
  }
  for (let column = 0; column < side; column++) {
    dft(ofSide, scratch, column, side, to, toAt + column * toStride, side * toStride);
  }
}

/** What it gives holds only until the next transform. */
export function fft400Complex(input: ComplexArray): ComplexArray {
  for (let row = 0; row < N2; row++) {
    dftSquare(FOUR_BY_FOUR, input, row, N2, halfway, row * N1, 1);
    for (let k = 1; k < N1; k++) rotate(halfway, row * N1 + k, OF_400, row * k);
  }
  for (let column = 0; column < N1; column++) {
    dftSquare(FIVE_BY_FIVE, halfway, column, N1, output, column, N1);
  }
  return output;
}

/** The power spectrum of one real frame. */
export function fft400Power(frame: ArrayLike<number>, out: Float64Array): void {
  const input = complexArray(N_FFT);
  input.re.set(frame);
  const { re, im } = fft400Complex(input);
  for (let bin = 0; bin < N_BINS; bin++) out[bin] = (re[bin] ?? 0) ** 2 + (im[bin] ?? 0) ** 2;
}
