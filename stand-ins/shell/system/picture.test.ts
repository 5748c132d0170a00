/*
 * Sends a half blue, half red picture through crop, resize and JPEG, and checks a pixel on either
 * side of the seam.
 */
import { expect, test } from 'vitest';
import { blank, crop, decode, paint, resize, toJpeg } from './picture';

test('the cut of a picture keeps its colours when it shrinks and becomes a JPEG', () => {
  const picture = blank(64, 64, [0, 0, 255, 255]);
  paint(picture, blank(32, 64, [255, 0, 0, 255]), 32, 0, 1);
  const saved = decode(
    toJpeg(resize(crop(picture, { x: 16, y: 0, width: 32, height: 32 }), 16, 16), 90),
  );
  expect(saved).toMatchObject({ width: 16, height: 16 });
  const [left, right] = [2, 13].map((x) => [...(saved?.data.subarray(x * 4, x * 4 + 3) ?? [])]);
  // JPEG shifts colours a little, so they are compared in steps of 51: 250 still counts as 5.
  const near = (value: number) => Math.round(value / 51);
  expect([left?.map(near), right?.map(near)]).toEqual([
    [0, 0, 5],
    [5, 0, 0],
  ]);
});
