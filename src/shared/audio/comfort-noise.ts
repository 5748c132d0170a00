import { peakOf } from '#shared/audio/samples';

/** No microphone is this quiet: such a frame comes from a line on which nothing plays. */
export const DIGITAL_SILENCE_PEAK = 1;

/** Numbers from 0 up to 1 that are the same for the same seed. */
export function mulberry32(seed: number): () => number {
  let state = seed >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/**
 * Providers take pure zeros for a dead line, and don't end a sentence on them. Gives faint noise,
 * up to `lsb`, in place of such a frame, and any other frame itself.
 */
export function comfortNoiseIfDigitalSilence(
  pcm: Int16Array,
  lsb: number,
  rand: () => number,
): Int16Array {
  if (pcm.length === 0 || peakOf(pcm) > DIGITAL_SILENCE_PEAK) return pcm;
  const noise = pcm.map(() => Math.round((2 * rand() - 1) * lsb));
  if (lsb > 0 && peakOf(noise) === 0) noise[0] = Math.max(1, Math.round(lsb));
  return noise;
}
