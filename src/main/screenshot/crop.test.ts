import { expect, test } from 'vitest';
import { physicalRect } from './crop';

const rect = ([x = 0, y = 0, width = 0, height = 0]: number[]) => ({ x, y, width, height });

test.each([
  ['a picture of twice the size', 2, [10, 20, 100, 50], [20, 40, 200, 100]],
  ['halves, which go up', 1.5, [1, 3, 5, 7], [2, 5, 8, 11]],
  ['a region that reaches past the edge', 2, [1400, 850, 100, 100], [2800, 1700, 80, 100]],
  ['a region that begins beyond the edge', 2, [1500, 950, 100, 50], [2879, 1799, 1, 1]],
  ['a region before the corner, without size', 1, [-30, -30, 0, -5], [0, 0, 1, 1]],
])('cuts %s', (_what, ratio, region, cut) => {
  const picture = { width: 1440 * ratio, height: 900 * ratio };
  expect(physicalRect(rect(region), picture, { width: 1440, height: 900 })).toEqual(rect(cut));
});
