/*
 * Checks that leases for the same reason count separately, that a second release neither counts
 * nor announces, and that an unsubscribed listener hears nothing more.
 */
import { expect, test } from 'vitest';
import { createAmbientLeases } from './leases';

test('a lease counts until it is released, once', () => {
  const leases = createAmbientLeases();
  const heard: number[] = [];
  const unsubscribe = leases.subscribe(() => heard.push(leases.count()));
  const releaseFirst = leases.acquire('test-sound');
  const releaseSecond = leases.acquire('test-sound');
  releaseFirst();
  releaseFirst();
  unsubscribe();
  releaseSecond();
  expect([heard, leases.count()]).toEqual([[1, 2, 1], 0]);
});
