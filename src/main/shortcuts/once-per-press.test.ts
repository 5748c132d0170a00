import { expect, test } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { oncePerPress } from './once-per-press';

/** When the system tells of a key that is held, by its usual settings. */
const held = (fromMs: number, forMs: number, firstRepeatMs = 500): number[] => {
  const times = [fromMs];
  for (let ms = firstRepeatMs; ms <= forMs; ms += 33) times.push(fromMs + ms);
  return times;
};

test.each([
  ['pressed twice', [0, 300], [0, 500]],
  ['pressed twice quickly', [0, 120], [0, 320]],
  ['pressed three times', [0, 300, 600], [0, 500, 800]],
  ['pressed again later', [0, 2000], [0, 2000]],
  ['held', held(0, 800), [0]],
  ['held for long', held(0, 5000), [0]],
  ['held where keys repeat early', held(0, 800, 250), [0]],
  ['held where keys repeat late', held(0, 1500, 1000), [0]],
  ['held twice', [...held(0, 800), ...held(1100, 800)], [0, 1300]],
])('a shortcut that is %s acts once for each press', async (_how, toldMs, expected) => {
  const clock = new FakeClock(0);
  const acted: number[] = [];
  const told = oncePerPress(() => acted.push(clock.now()), clock);
  for (const ms of toldMs) {
    await clock.advance(ms - clock.now());
    told();
  }
  await clock.advance(1000);
  expect(acted).toEqual(expected);
});
