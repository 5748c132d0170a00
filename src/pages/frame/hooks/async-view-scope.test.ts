/*
 * Drives one scope through overlapping requests, a change of user and a restart, and calls the
 * same guards again after each step, since a guard judges anew at every call.
 */
import { expect, test } from 'vitest';
import { AsyncViewScope } from './async-view-scope';

test('an answer is wanted until a newer one, another user or the end of the view overtakes it', () => {
  let user = 'u1';
  const scope = new AsyncViewScope(() => user === 'u1');
  const first = scope.begin('list');
  const detail = scope.begin('detail');
  const second = scope.begin('list');
  const wanted = (): boolean[] => [first(), second(), detail()];

  expect(wanted()).toEqual([false, true, true]);
  user = 'u2';
  expect(wanted()).toEqual([false, false, false]);
  user = 'u1';
  expect(wanted()).toEqual([false, true, true]);

  // Both calls raise the epoch, so guards from before stay false although the scope is active
  // again.
  scope.dispose();
  scope.activate();
  expect([...wanted(), scope.begin('list')()]).toEqual([false, false, false, true]);
});
