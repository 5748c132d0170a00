import { expect, test } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { A_MOMENT, retryWhileBusy, retryWhileBusySync, TWO_SECONDS } from './retry-while-busy';

/** A file that another program holds for the first few attempts. */
function heldFile(attempts: number, code = 'EBUSY') {
  return (attempt: number) => {
    if (attempt <= attempts) throw Object.assign(new Error(code), { code });
    return `attempt ${attempt}`;
  };
}

test.each([
  ['win32', heldFile(2), A_MOMENT, 'attempt 3 after 60 ms'],
  ['win32', heldFile(4), A_MOMENT, 'EBUSY after 90 ms'],
  ['win32', heldFile(15, 'EPERM'), TWO_SECONDS, 'attempt 16 after 1500 ms'],
  ['win32', heldFile(99, 'EACCES'), TWO_SECONDS, 'EACCES after 2000 ms'],
  ['win32', heldFile(1, 'ENOSPC'), TWO_SECONDS, 'ENOSPC after 0 ms'],
  ['darwin', heldFile(1), TWO_SECONDS, 'EBUSY after 0 ms'],
])(
  'on %s a held file is tried again only where that helps',
  async (platform, act, patience, outcome) => {
    const clock = new FakeClock();
    const startMs = clock.now();
    const ended = retryWhileBusy(platform, async (attempt) => act(attempt), patience, clock).then(
      (result) => `${result} after ${clock.now() - startMs} ms`,
      (error) => `${error.message} after ${clock.now() - startMs} ms`,
    );
    await clock.advance(3000);
    expect(await ended).toBe(outcome);
  },
);

test('the blocking form waits just as long', () => {
  const pauses: number[] = [];
  const pause = (ms: number) => pauses.push(ms);
  expect(retryWhileBusySync('win32', heldFile(3), A_MOMENT, pause)).toBe('attempt 4');
  expect(pauses).toEqual([30, 30, 30]);
});
