/*
 * Times how long `finishWords` waits, and whether it stops listening meanwhile, by logging the
 * calls it makes on a fake clock.
 */
import { expect, test } from 'vitest';
import { sleep } from '#shared/time/clock';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { finishWords } from './last-words';

// With nothing due, the checks at 0, 50, 100, 150 and 200 ms go on and the one at 250 ends the
// wait. With a limit of 0 no check takes place.
test.for<[string, { dueMs?: number; settledMs?: number; withinMs?: number }, string[]]>([
  ['was said long ago', {}, ['given up', 'done at 250']],
  ['is recognised in time', { dueMs: 900 }, ['given up', 'done at 900']],
  [
    'goes on, or waits for a lost line',
    { dueMs: 20_000 },
    ['deaf from 2000', 'given up', 'done at 10000'],
  ],
  ['came from a microphone that was closed', { settledMs: 3000 }, ['given up', 'done at 3000']],
  ['belongs to a question that is over', { dueMs: 900, withinMs: 0 }, ['given up', 'done at 0']],
])(
  'the wait for what %s',
  async ([, { dueMs = 0, settledMs = 0, withinMs = 10_000 }, expected]) => {
    const clock = new FakeClock(0);
    const told: string[] = [];
    const finished = finishWords(
      {
        clock,
        areDue: () => clock.now() < dueMs,
        giveUp: () => told.push('given up'),
        settled: () => sleep(clock, settledMs),
        // From 2000 ms on this is called at each check, so repeats are left out.
        stopListening: () =>
          told.includes('deaf from 2000') || told.push(`deaf from ${clock.now()}`),
      },
      withinMs,
    ).then(() => told.push(`done at ${clock.now()}`));
    await clock.advance(30_000);
    await finished;
    expect(told).toEqual(expected);
  },
);
