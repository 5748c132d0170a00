/*
 * Checks that the resampler gives the same stream however its input is cut, keeps pitch and
 * loudness below the cut-off and removes what lies above. The conversions between bytes, 16-bit
 * samples and reals are tested here too.
 */
import { expect, test } from 'vitest';
import { mulberry32 } from '#shared/audio/comfort-noise';
import { Resampler } from '#shared/audio/resampler';
import { floatToInt16, int16View, rmsOf } from '#shared/audio/samples';
import { sine, tone } from '#shared/audio/testing/sounds';

test.each([48_000, 44_100, 24_000, 8000])('chunks of any size give the same at %i Hz', (rate) => {
  const rand = mulberry32(rate);
  const input = Int16Array.from({ length: 20_000 }, () => (rand() - 0.5) * 60_000);
  const resampler = new Resampler(rate);
  const pieces: number[] = [];
  for (let at = 0; at < input.length; ) {
    // The fourth power favours small chunks, and some are empty.
    const size = Math.floor(rand() ** 4 * 900);
    pieces.push(...resampler.process(input.subarray(at, at + size)));
    at += size;
  }
  // At 48 kHz that is 20,000 / 3, rounded up to 6667.
  expect(pieces).toHaveLength(Math.ceil((20_000 * 16_000) / rate));
  // Without this the second run would start from the first one's leftover history and phase.
  resampler.reset();
  expect(pieces).toEqual([...resampler.process(input)]);
});

test('a tone comes out as the same tone, 2 ms later', () => {
  const output = new Resampler(48_000).process(tone(440, 0.3, 4800, 48_000));
  // The filter reaches 96 source samples to either side at 48 kHz, which delays the output by 96 /
  // 3 = 32 samples.
  const errors = sine(440, 0.3, 1500).map((wanted, at) => wanted - (output[at + 32] ?? 0));
  // The first outputs still weigh in the zeros of the empty history, so they are left out.
  expect(Math.max(...errors.subarray(64).map(Math.abs))).toBeLessThan(1e-4);
});

test('what 16 kHz can carry stays as loud, and what it cannot is gone', () => {
  const level = (hertz: number) => {
    const output = new Resampler(48_000).process(tone(hertz, 0.9, 48_000, 48_000));
    return rmsOf(floatToInt16(output.subarray(1600))) / (0.9 / Math.SQRT2);
  };
  expect(level(7000)).toBeCloseTo(1, 2);
  expect(level(10_000)).toBeLessThan(1e-4);
});

test('16 kHz passes untouched', () => {
  const input = Int16Array.of(-32_768, -1, 0, 1, 32_767);
  expect(floatToInt16(new Resampler(16_000).process(input))).toEqual(input);
});

test.each([0, -16_000, 44_100.5, Number.NaN])('%d is no rate', (rate) => {
  expect(() => new Resampler(rate)).toThrow('sample rates must be positive integers');
});

test('reals become samples with halves rounded up and the excess cut off', () => {
  // Halves go towards positive infinity: 1.5 gives 2, but −1.5 gives −1.
  const reals = [1, -1, 2, 1.5 / 32_768, -1.5 / 32_768, Number.NaN];
  expect([...floatToInt16(reals)]).toEqual([32_767, -32_768, 32_767, 2, -1, 0]);
});

test('bytes at an odd address give the same samples, and an odd last byte is left', () => {
  // The view starts at byte 1, so it has to be copied; the one below starts at byte 2 and is read
  // in place.
  expect([...int16View(Uint8Array.of(9, 1, 0, 255, 255, 7).subarray(1))]).toEqual([1, -1]);
  expect([...int16View(Uint8Array.of(9, 9, 1, 0, 255, 255, 7).subarray(2))]).toEqual([1, -1]);
});
