/*
 * Pins which paths get the plain sky: whole segments count, with subpages and trailing slashes.
 */
import { expect, test } from 'vitest';
import { skyBackdropFor } from './sky-backdrop';

test.each([
  ['/', 'band'],
  ['/jobs', 'band'],
  ['/historyx', 'band'],
  ['/history/123', 'plain'],
  ['/settings/', 'plain'],
])('behind %s stands the %s sky', (path, sky) => {
  expect(skyBackdropFor(path)).toBe(sky);
});
