/*
 * Holds the fast transform against a directly computed sum, then checks the finished features with
 * inputs whose result can be worked out by hand: silence, scaled noise and a pure tone.
 */
import { expect, test } from 'vitest';
import { mulberry32 } from '#shared/audio/comfort-noise';
import { fft400Power } from '#shared/audio/fft400';
import { LogMel8s } from '#shared/audio/log-mel';
import { sine } from '#shared/audio/testing/sounds';

const mel = new LogMel8s();
const rand = mulberry32(5);
const noise = (length: number) => Float32Array.from({ length }, () => rand() - 0.5);
const furthestApart = (a: Float32Array, b: Float32Array) =>
  a.reduce((most, value, at) => Math.max(most, Math.abs(value - (b[at] ?? 0))), 0);

test('the fast transform gives what the plain sum gives', () => {
  const frame = noise(400);
  const power = new Float64Array(201);
  fft400Power(frame, power);
  power.forEach((found, bin) => {
    const along = (wave: (angle: number) => number) =>
      frame.reduce((sum, value, at) => sum + value * wave((2 * Math.PI * bin * at) / 400), 0);
    // Power is the squared cosine sum plus the squared sine sum, so the sign of the angle doesn't
    // matter.
    expect(found).toBeCloseTo(along(Math.cos) ** 2 + along(Math.sin) ** 2, 8);
  });
});

test.each([
  ['nothing', new Float32Array()],
  ['a constant', new Float32Array(128_000).fill(0.25)],
])('%s is −1.5 everywhere', (_, audio) => {
  // Without its mean nothing is left, so each band sits at the energy floor: (log10(1e-10) + 4) /
  // 4 = −1.5.
  expect(new Set(mel.compute(audio))).toEqual(new Set([-1.5]));
});

test('only the last 8 s count, and not how loud they are', () => {
  const audio = noise(160_000);
  const quieter = audio.slice(-128_000).map((value) => value / 2);
  expect(furthestApart(mel.compute(audio), mel.compute(quieter))).toBeLessThan(1e-4);
});

test('a second of 1 kHz shows in its band, in the last hundred frames', () => {
  const features = mel.compute(sine(1000, 0.3, 16_000));
  // Features lie band by band, 800 frames each, so this picks one value per band.
  const bandsAt = (frame: number) => features.filter((_, at) => at % 800 === frame);
  const loudest = (frame: number) => bandsAt(frame).indexOf(Math.max(...bandsAt(frame)));
  expect([loudest(750), loudest(751), loudest(799)]).toEqual([26, 26, 26]);
  // Frame 698 ends at sample 111,879, before the tone begins at 112,000; frame 699 would already
  // touch it.
  expect(new Set(bandsAt(698)).size).toBe(1);
  // Silence is lifted to 8 powers of ten below the loudest value, and 8 / 4 = 2.
  expect(Math.max(...bandsAt(750)) - Math.max(...bandsAt(698))).toBeCloseTo(2, 2);
});
