/*
 * Writes past the end of a ring of four and reads back whole and in part.
 */
import { expect, test } from 'vitest';
import { SampleRing } from '#shared/audio/sample-ring';

test('the newest samples come back in order, across the wrap and after too many at once', () => {
  const ring = new SampleRing<Int16Array>(Int16Array, 4);
  ring.write(Int16Array.of(1, 2, 3));
  expect([...ring.read()]).toEqual([1, 2, 3]);
  ring.write(Int16Array.of(4, 5, 6));
  expect([...ring.read(1, 2)]).toEqual([4, 5]);
  // Five samples exceed the capacity, so 7 is never stored.
  ring.write(Int16Array.of(7, 8, 9, 10, 11));
  expect([...ring.read()]).toEqual([8, 9, 10, 11]);
});
