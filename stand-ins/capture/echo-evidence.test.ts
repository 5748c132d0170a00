import { expect, test } from 'vitest';
import { EchoEvidence } from './echo-evidence';
import { INTERVIEW_FILES, Recording } from './recording';

const BLOCKS = 50;
const recording = new Recording(INTERVIEW_FILES);
const question = (fromMs: number) => recording.hear('interviewer', fromMs, 20, 16_000);
const answer = (fromMs: number) => recording.hear('candidate', fromMs, 20, 16_000);

function measure(microphone: (ms: number) => Int16Array, reference: (ms: number) => Int16Array) {
  const processor = new EchoEvidence();
  return Array.from({ length: BLOCKS }, (_, i) =>
    processor.process(microphone(i * 20), reference(i * 20)),
  ).slice(10);
}

test('a soft, late copy of the interviewer is echo; a voice of its own is not', () => {
  const echo = measure(
    (ms) => question(1500 + ms - 25).map((sample) => sample / 4),
    (ms) => question(1500 + ms),
  );
  const loud = echo.filter(({ microphoneVariance }) => microphoneVariance >= 4);
  expect(loud.length).toBeGreaterThan(30);
  for (const { residualRatio, referenceFit } of loud) {
    expect(residualRatio).toBeLessThan(0.05);
    expect(referenceFit.delaySamples).toBe(400);
  }

  const alone = measure(
    (ms) => answer(6000 + ms),
    () => new Int16Array(320),
  );
  expect(alone.every((one) => one.referenceAbsent && one.residualRatio === 1)).toBe(true);

  const together = measure(
    (ms) => answer(6000 + ms),
    (ms) => question(1500 + ms),
  );
  const own = together.filter(({ residualRatio }) => residualRatio >= 0.7);
  expect(own.length / together.length).toBeGreaterThan(0.9);
});
