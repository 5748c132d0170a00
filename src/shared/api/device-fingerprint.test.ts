/*
 * Checks that a well-formed stored id is kept and anything else gives way to a new one, though
 * every write fails.
 */
import { expect, test } from 'vitest';
import { loadDeviceFingerprint } from '#shared/api/device-fingerprint';

const STORED = 'ab'.repeat(32);
const MADE = `00ff${'07'.repeat(30)}`;
/**
 * Bytes 0 and 255 become `00` and `ff`, so lost padding would show.
 */
const chance = () => Uint8Array.from([0, 255, ...Array(30).fill(7)]);

test.each([
  [`${STORED}\n`, STORED, []],
  [STORED.toUpperCase(), MADE, [MADE]],
  [STORED.slice(1), MADE, [MADE]],
  [undefined, MADE, [MADE]],
])('stored as %j, the id is %s', (stored, id, written) => {
  const writes: string[] = [];
  const storage = {
    read: () => stored,
    write: (text: string) => {
      writes.push(text);
      throw new Error('disk full');
    },
  };
  expect(loadDeviceFingerprint(storage, chance)).toBe(id);
  expect(writes).toEqual(written);
});
