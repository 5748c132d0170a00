/*
 * Checks on a hand-moved clock that what a link leaves behind is used up by taking it.
 */
import { expect, test } from 'vitest';
import { createJobsEntryState } from '#shared/jobs/entry-link';

test('a link opens the jobs page once, and one analysis within half an hour counts for it', () => {
  let minute = 100;
  const jobs = createJobsEntryState(() => minute * 60_000);
  expect([jobs.takeOpen(), jobs.takeMatchEntry()]).toEqual([false, 'none']);

  jobs.onLink();
  minute += 29;
  expect([jobs.takeOpen(), jobs.takeOpen()]).toEqual([true, false]);
  expect([jobs.takeMatchEntry(), jobs.takeMatchEntry()]).toEqual(['prep', 'none']);

  jobs.onLink();
  // The first link came at minute 129, so its time ends at 159, exactly where the clock stops: the
  // end itself no longer counts.
  minute += 10;
  jobs.onLink(); // doesn't start the half hour again
  minute += 20;
  expect(jobs.takeMatchEntry()).toBe('none');
});
