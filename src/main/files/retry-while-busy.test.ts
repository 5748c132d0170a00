import { expect, test } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { retryWhileBusy, retryWhileBusySync } from './retry-while-busy';

/** A file that another program holds for the first few attempts. */
function heldFile(attempts: number, code = 'EBUSY') {
  let tries = 0;
  return () => {
    if (++tries <= attempts) throw Object.assign(new Error(code), { code });
  };
}

test.each([
  ['win32', heldFile(2), 'attempt 3 after 60 ms'],
  ['win32', heldFile(4), 'EBUSY after 90 ms'],
  ['win32', heldFile(1, 'ENOSPC'), 'ENOSPC after 0 ms'],
  ['darwin', heldFile(1), 'EBUSY after 0 ms'],
])('on %s a held file is tried again only where that helps', async (platform, act, outcome) => {
  const clock = new FakeClock();
  const startMs = clock.now();
  const ended = retryWhileBusy(platform, async () => act(), clock).then(
    (attempt) => `attempt ${attempt} after ${clock.now() - startMs} ms`,
    (error) => `${error.message} after ${clock.now() - startMs} ms`,
  );
  await clock.advance(1000);
  expect(await ended).toBe(outcome);
});

test('the blocking form waits just as long', () => {
  const pauses: number[] = [];
  expect(retryWhileBusySync('win32', heldFile(3), (ms) => pauses.push(ms))).toBe(4);
  expect(pauses).toEqual([30, 30, 30]);
});
