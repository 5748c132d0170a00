/*
 * Sends one record full of values that plain JSON would lose or alter through `toWire` and
 * `fromWire`, and expects an equal one back.
 */
import { expect, test } from 'vitest';
import { fromWire, toWire } from './wire';

test('a value arrives as it was sent', () => {
  const value = {
    absent: undefined,
    numbers: [Number.NaN, Number.NEGATIVE_INFINITY, -0, 1.5, 10n],
    when: new Date(86_400_000),
    invalid: new Date(Number.NaN),
    index: new Map([['questions', new Set([1, { deep: [null] }])]]),
    part: new Uint8Array([1, 2, 3, 4]).subarray(1, 3),
    frames: new Float32Array([0.25, -1]),
    buffer: new Uint8Array([255]).buffer,
    pattern: /^问[a-z]+$/i,
    error: new RangeError('too far'),
    $type: 'date',
  };
  // The strict comparison also notices a lost `absent` key, which `toEqual` would let pass.
  expect(fromWire(toWire(value))).toStrictEqual(value);
});
