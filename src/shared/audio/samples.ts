import { FULL_SCALE } from '#shared/audio/units';
import { clamp } from '#shared/base/clamp';

/** The largest absolute sample. */
export function peakOf(pcm: Int16Array | Float32Array): number {
  let peak = 0;
  for (const sample of pcm) peak = Math.max(peak, Math.abs(sample));
  return peak;
}

/** The level of 16-bit samples, from 0 to 1. */
export function rmsOf(pcm: Int16Array): number {
  let squares = 0;
  for (const sample of pcm) squares += sample * sample;
  return pcm.length > 0 ? Math.sqrt(squares / pcm.length) / FULL_SCALE : 0;
}

/** What lies beyond full scale is cut off; what is no number becomes silence. */
export function floatToInt16(reals: ArrayLike<number>): Int16Array {
  const pcm = new Int16Array(reals.length);
  for (let i = 0; i < reals.length; i++) {
    const sample = Math.round((reals[i] ?? 0) * FULL_SCALE);
    pcm[i] = clamp(sample, -FULL_SCALE, FULL_SCALE - 1);
  }
  return pcm;
}

/** Reads bytes as 16-bit samples: in place, unless they begin at an odd address. */
export function int16View(bytes: Uint8Array): Int16Array {
  const aligned = bytes.byteOffset % 2 === 0 ? bytes : new Uint8Array(bytes);
  return new Int16Array(aligned.buffer, aligned.byteOffset, aligned.byteLength >> 1);
}
