import { expect, test } from 'vitest';
import { fakeDetail, fakeRound } from '#shared/schedule/testing/fake-round';
import { DetailCache } from './detail-cache';

test('three details are asked for at a time, and one that fails costs no other', async () => {
  const rounds = ['21', '22', '23', '24', '25'].map((day) => fakeRound(`${day} 10:00`));
  let running = 0;
  let most = 0;
  const cache = new DetailCache(async (id) => {
    most = Math.max(most, ++running);
    await Promise.resolve();
    running--;
    if (id === '21 10:00') throw new Error('offline');
    return fakeDetail(fakeRound(id));
  });

  const details = await cache.detailsOf(rounds, () => true);
  expect([most, [...details.keys()].sort()]).toEqual([3, rounds.slice(1).map(({ id }) => id)]);
});
