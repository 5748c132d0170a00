import { expect, test, vi } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { writeSoon } from './page-storage';

vi.mock('electron', () => ({}));

test('changes of one moment are written together, and a later one is written too', async () => {
  const clock = new FakeClock();
  let stored = '';
  const written: string[] = [];
  const ask = writeSoon(clock, () => written.push(stored));
  for (const change of ['a', 'b', 'c', 'd']) {
    stored += change;
    ask();
    await clock.advance(40);
  }
  await clock.advance(1000);
  expect(written).toEqual(['abc', 'abcd']);
});
