/*
 * Runs the weekly hint on a fake storage, with the time given in days.
 */
import { expect, test } from 'vitest';
import { FakeStorage } from '#shared/base/testing/fake-storage';
import { DAY_MS } from '#shared/time/local-time';
import { claimPostInterviewHint } from './post-interview-hint';

test('each user is asked once a week, also when the clock is set back', () => {
  const storage = new FakeStorage();
  const asks = (user: string, day: number) => claimPostInterviewHint(storage, user, day * DAY_MS);
  // Order matters, as each granted call stores its day: 26.9 is 6.9 days after 20, while 27 is a
  // full seven and starts a new week.
  expect([20, 26.9, 1, 27, 28].map((day) => asks('lin', day))).toEqual([
    true,
    false,
    false,
    true,
    false,
  ]);
  expect(asks('zhou', 28)).toBe(true);
});
