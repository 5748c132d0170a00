import { expect, test } from 'vitest';
import { Chunker } from './chunker';

/** A device with a constant level a channel, whose pieces of 10 ms are read at the given times. */
function device(levels = [0]) {
  const chunker = new Chunker();
  const chunks: { pcm: Int16Array; capturedAtMs: number }[] = [];
  let beginMs = 7000;
  function deliver(readAtMs: number[], rate = 48_000): void {
    const channels = levels.map((level) => new Float32Array(rate / 100).fill(level));
    for (const nowMs of readAtMs) {
      for (const { pcm, ageMs } of chunker.take({ channels, rate, beginMs }, nowMs)) {
        chunks.push({ pcm, capturedAtMs: nowMs - ageMs });
      }
      beginMs += 10;
    }
  }
  return { chunks, deliver };
}

test('all channels are heard as one, at the same pace after the device has changed its rate', () => {
  const { chunks, deliver } = device([0.5, 0]);
  deliver([10, 20, 30, 40], 44_100);
  deliver([50, 60, 70, 80], 16_000);
  expect(chunks.map(({ pcm }) => [pcm.length, pcm.at(-1)])).toEqual(Array(4).fill([320, 8192]));
});

test.each([
  ['read at once', [10, 20, 30, 40, 50, 60], [20, 40, 60]],
  ['kept waiting by a busy page', [10, 20, 3000, 3000, 3000, 3001], [20, 40, 60]],
  ['late at first', [45, 45, 45, 45, 50, 60], [45, 45, 60]],
])('sound that is %s tells when it was captured', (_, readAtMs, capturedAtMs) => {
  const { chunks, deliver } = device();
  deliver(readAtMs);
  expect(chunks.map((chunk) => chunk.capturedAtMs)).toEqual(capturedAtMs);
});
