/*
 * Checks that both limits get a header, while their outer neighbours and 2.5 don't.
 */
import { expect, test } from 'vitest';
import { pairRoundHeader } from './round-header';

test('only whole rounds from 1 to 100000 are named', () => {
  expect([0, 1, 2.5, 100_000, 100_001].map(pairRoundHeader)).toEqual([
    {},
    { 'X-QV-Round': '1' },
    {},
    { 'X-QV-Round': '100000' },
    {},
  ]);
});
