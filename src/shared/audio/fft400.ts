/**
 * The Fourier transform of 400 values. That is no power of two, so it goes as 16 × 25, and each of
 * those as 4 × 4 and 5 × 5. One transform runs at a time: all share the working arrays.
 */

export const N_FFT = 400;
/** From 0 Hz to half the rate; the other bins mirror these. */
export const N_BINS = N_FFT / 2 + 1;

const N1 = 16;
const N2 = 25;

interface ComplexArray {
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

const OF_16 = twiddles(N1);
const OF_25 = twiddles(N2);
const OF_400 = twiddles(N_FFT);
const [COS_1, COS_2] = [Math.cos((2 * Math.PI) / 5), Math.cos((4 * Math.PI) / 5)];
const [SIN_1, SIN_2] = [Math.sin((2 * Math.PI) / 5), Math.sin((4 * Math.PI) / 5)];

/** The values are transformed where they lie, which leaves them out of order. */
const re = new Float64Array(N_FFT);
const im = new Float64Array(N_FFT);
const output = complexArray(N_FFT);

/** Where each bin ends up: in both small transforms the two digits of its number change places. */
const PLACE_OF_BIN = Uint16Array.from({ length: N_FFT }, (_, bin) => {
  const swapped = (digits: number, side: number) =>
    (digits % side) * side + Math.floor(digits / side);
  return swapped(bin % N1, 4) * N2 + swapped(Math.floor(bin / N1), 5);
});

function rotate(at: number, turns: ComplexArray, step: number): void {
  const x = re[at] ?? 0;
  const y = im[at] ?? 0;
  const cos = turns.re[step] ?? 0;
  const sin = turns.im[step] ?? 0;
  re[at] = x * cos - y * sin;
  im[at] = x * sin + y * cos;
}

/** Turns two values into their sum and their difference. */
function butterfly(a: number, b: number): void {
  const x = re[b] ?? 0;
  const y = im[b] ?? 0;
  put(b, (re[a] ?? 0) - x, (im[a] ?? 0) - y);
  put(a, (re[a] ?? 0) + x, (im[a] ?? 0) + y);
}

function put(at: number, x: number, y: number): void {
  re[at] = x;
  im[at] = y;
}

/** Bins that mirror each other share an even part, and have an odd one a quarter turn each way. */
function putMirrored(a: number, b: number, x: number, y: number, oddX: number, oddY: number): void {
  put(a, x + oddY, y - oddX);
  put(b, x - oddY, y + oddX);
}

function dft4(a: number, stride: number): void {
  const b = a + stride;
  const c = b + stride;
  const d = c + stride;
  butterfly(a, c);
  butterfly(b, d);
  const x = re[c] ?? 0;
  const y = im[c] ?? 0;
  butterfly(a, b);
  put(c, re[b] ?? 0, im[b] ?? 0);
  putMirrored(b, d, x, y, re[d] ?? 0, im[d] ?? 0);
}

function dft5(a: number, stride: number): void {
  const b = a + stride;
  const c = b + stride;
  const d = c + stride;
  const e = d + stride;
  butterfly(b, e);
  butterfly(c, d);
  const x = re[a] ?? 0;
  const y = im[a] ?? 0;
  const outerSumX = re[b] ?? 0;
  const outerSumY = im[b] ?? 0;
  const innerSumX = re[c] ?? 0;
  const innerSumY = im[c] ?? 0;
  const innerX = re[d] ?? 0;
  const innerY = im[d] ?? 0;
  const outerX = re[e] ?? 0;
  const outerY = im[e] ?? 0;
  put(a, x + outerSumX + innerSumX, y + outerSumY + innerSumY);
  putMirrored(
    b,
    e,
    x + COS_1 * outerSumX + COS_2 * innerSumX,
    y + COS_1 * outerSumY + COS_2 * innerSumY,
    SIN_1 * outerX + SIN_2 * innerX,
    SIN_1 * outerY + SIN_2 * innerY,
  );
  putMirrored(
    c,
    d,
    x + COS_2 * outerSumX + COS_1 * innerSumX,
    y + COS_2 * outerSumY + COS_1 * innerSumY,
    SIN_2 * outerX - SIN_1 * innerX,
    SIN_2 * outerY - SIN_1 * innerY,
  );
}

/** Transforms 16 values that lie 25 apart. */
function dft16(first: number): void {
  for (let column = 0; column < 4; column++) {
    dft4(first + column * N2, 4 * N2);
    for (let k = 1; k < 4; k++) rotate(first + (4 * k + column) * N2, OF_16, column * k);
  }
  for (let row = 0; row < 4; row++) {
    dft4(first + 4 * row * N2, N2);
    for (let k = 0; k < 4; k++) rotate(first + (4 * row + k) * N2, OF_400, first * (row + 4 * k));
  }
}

/** Transforms 25 values that lie side by side. */
function dft25(first: number): void {
  for (let column = 0; column < 5; column++) {
    dft5(first + column, 5);
    for (let k = 1; k < 5; k++) rotate(first + 5 * k + column, OF_25, column * k);
  }
  for (let row = 0; row < 5; row++) dft5(first + 5 * row, 1);
}

/** What it gives holds only until the next transform. */
export function fft400Complex(input: ComplexArray): ComplexArray {
  re.set(input.re);
  im.set(input.im);
  for (let column = 0; column < N2; column++) dft16(column);
  for (let row = 0; row < N1; row++) dft25(row * N2);
  for (let bin = 0; bin < N_FFT; bin++) {
    const place = PLACE_OF_BIN[bin] ?? 0;
    output.re[bin] = re[place] ?? 0;
    output.im[bin] = im[place] ?? 0;
  }
  return output;
}

/** The power spectrum of one real frame. For tests: the log-mel transforms two frames at once. */
export function fft400Power(frame: ArrayLike<number>, out: Float64Array): void {
  const input = complexArray(N_FFT);
  input.re.set(frame);
  const bins = fft400Complex(input);
  for (let bin = 0; bin < N_BINS; bin++) {
    out[bin] = (bins.re[bin] ?? 0) ** 2 + (bins.im[bin] ?? 0) ** 2;
  }
}
