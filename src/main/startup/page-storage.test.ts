/*
 * Checks when writeSoon writes, and which changes have arrived by then.
 */
import { expect, test, vi } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { writeSoon } from './page-storage';

vi.mock('electron', () => ({}));

test.each([
  ['one change', [0], ['0: 100']],
  [
    'changes of one moment, and a later one',
    [0, 40, 80, 120],
    ['0,40,80: 100', '0,40,80,120: 220'],
  ],
  ['a change just before the write', [0, 99], ['0: 100', '0,99: 199']],
])(
  '%s: the first write is soon, and each change has its time to arrive',
  async (_, changes, expected) => {
    const clock = new FakeClock(0);
    /** What the shell has heard by now: a page's change takes a moment. */
    const arrived = () => changes.filter((atMs) => atMs + 2 <= clock.now());
    const written: string[] = [];
    // Notes the changes that had arrived and the time of the write. With changes at 0 and 99, the
    // write at 100 misses the second, which arrives at 101; the other timer, set at 99, catches it
    // at 199.
    const ask = writeSoon(clock, () => written.push(`${arrived()}: ${clock.now()}`));
    for (const atMs of changes) {
      await clock.advance(atMs - clock.now());
      ask();
    }
    await clock.advance(1000);
    expect(written).toEqual(expected);
  },
);
