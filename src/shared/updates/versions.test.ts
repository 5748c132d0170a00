import { expect, test } from 'vitest';
import { cmpVer, compareSemver } from './versions';

test.each([
  // Two versions; their order for an update on offer, and for one that is demanded.
  ['4.10.0', '4.9.12', 1, 1],
  ['4.9', '4.9.0', 0, 0],
  ['4.9.0.7', '4.9.0', 0, 0],
  ['4.x.1', '4.0.2rc', -1, -1],
  ['4.9.0-beta.2', '4.9.0', 0, -1],
  ['4.9-beta.5', '4.9.1', -1, -1],
  ['4.9.0', '4.9.0+1', 0, 1],
  ['4.9.0-beta.10', '4.9.0-beta.2', 0, -1],
  ['4.9.0-RC-1', '4.9.0-rc+2', 0, 0],
  ['4.9.1-alpha', '4.9.0', 1, 1],
])('%s beside %s', (a, b, offered, demanded) => {
  expect([cmpVer(a, b), compareSemver(a, b)]).toEqual([offered, demanded]);
  expect([cmpVer(b, a) + offered, compareSemver(b, a) + demanded]).toEqual([0, 0]);
});
