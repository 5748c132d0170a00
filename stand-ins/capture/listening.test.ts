import { expect, test } from 'vitest';
import { FakeClock } from '#shared/time/fake-clock';
import { listen } from './listening';

/** Its timers come late, as on a busy machine or one that was asleep. */
class LateClock extends FakeClock {
  lateMs = 0;
  override now(): number {
    return super.now() + this.lateMs;
  }
}

test('late timers lose no sound, but a computer that slept heard nothing', async () => {
  const clock = new LateClock(0);
  const heard: number[] = [];
  listen(clock, (beginMs) => heard.push(beginMs) > 0);
  await clock.advance(20);
  clock.lateMs = 45;
  await clock.advance(20);
  expect(heard).toEqual([0, 20, 40, 60]);

  heard.length = 0;
  clock.lateMs = 3_600_000;
  await clock.advance(20);
  expect(heard).toHaveLength(50);
  expect(clock.now() - (heard.at(-1) ?? 0)).toBeLessThan(60);
});
