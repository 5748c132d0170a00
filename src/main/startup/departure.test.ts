/*
 * Checks that leaving runs its steps once and gets past steps that break. The steps, the exit and
 * the mocked console all write into one diary, so a single array shows what happened and in which
 * order, while a fake clock moves the time by hand.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { sleep } from '#shared/time/clock';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { Departure, type QuitStep } from './departure';

/** An application that writes down what its leaving does. */
function open(steps: (diary: string[], clock: FakeClock) => QuitStep[]) {
  const clock = new FakeClock();
  const diary: string[] = [];
  vi.spyOn(console, 'error').mockImplementation((line, error) => {
    diary.push(`${line}: ${error.message}`);
  });
  const exit = (code: number) => void diary.push(`exit ${code}`);
  return { clock, diary, departure: new Departure(steps(diary, clock), exit, clock) };
}

afterEach(() => vi.restoreAllMocks());

test('two requests to leave give one cleanup and one end', async () => {
  const { clock, diary, departure } = open((diary, clock) => [
    ['save', () => diary.push('saved')],
    ['settle', () => sleep(clock, 250)],
  ]);
  const first = departure.leave();
  await clock.advance(100);
  // Comes 100 ms into the 250 ms of the second step, so it joins the cleanup under way. Its code 1
  // is dropped, and the diary ends with exit 0.
  const second = departure.leave(1);
  await clock.advance(150);
  await Promise.all([first, second]);

  expect(diary).toEqual(['saved', 'exit 0']);
});

test('steps that fail or hang keep none of the others from running', async () => {
  const { clock, diary, departure } = open((diary, clock) => [
    [
      'throws',
      () => {
        throw new Error('no disk');
      },
    ],
    ['rejects', () => Promise.reject(new Error('no server'))],
    ['hangs', () => sleep(clock, 60_000), 1500],
    ['last', () => diary.push('last')],
  ]);
  void departure.leave();
  await clock.advance(1499);
  expect(diary).toEqual(['[cleanup] throws: no disk', '[cleanup] rejects: no server']);
  await clock.advance(1);
  // The step that hung is given up at exactly 1500 ms, and running out of time adds no line of its
  // own to the log.
  expect(diary.slice(2)).toEqual(['last', 'exit 0']);
});
