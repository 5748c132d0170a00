/*
 * Checks that origins are copied only when valid for their frame, and that slices keep position
 * and time in step.
 */
import { expect, test } from 'vitest';
import { copyAudioFrameOrigin, sliceAudioFrameOrigin } from '#shared/audio/audio-origin';

const origin = { sourceEpoch: 3, beginSample: 1000, endSample: 2600, capturedEndMs: 5000 };

test('an origin is copied when it fits its frame, and may be shorter or without a time', () => {
  const { capturedEndMs: _, ...timeless } = origin;
  expect(copyAudioFrameOrigin(origin, 1600)).toEqual(origin);
  expect(copyAudioFrameOrigin(origin, 1600)).not.toBe(origin);
  // toStrictEqual also fails for a `capturedEndMs` that is present but undefined.
  expect(copyAudioFrameOrigin(timeless, 3200)).toStrictEqual(timeless);
});

// The first covers 1601 samples in a frame of 1600, the second none.
test.each([
  { endSample: 2601 },
  { endSample: 1000 },
  { beginSample: -1, endSample: 10 },
  { sourceEpoch: 1.5 },
  { capturedEndMs: Number.NaN },
])('an origin with %o is refused', (fault) => {
  expect(copyAudioFrameOrigin({ ...origin, ...fault }, 1600)).toBeUndefined();
});

// The first slice ends at 1900, 700 samples before 2600; at 16 per millisecond that is 43.75 ms
// before 5000.
test.each([
  [100, 800, { sourceEpoch: 3, beginSample: 1100, endSample: 1900, capturedEndMs: 4956.25 }],
  [0, 9999, origin],
  [1600, 1, undefined],
  [0, 0, undefined],
  [-1, 10, undefined],
])('a slice from %i of %i samples', (offset, samples, expected) => {
  expect(sliceAudioFrameOrigin(origin, offset, samples)).toEqual(expected);
});
