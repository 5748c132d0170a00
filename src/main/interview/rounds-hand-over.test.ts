/*
 * Plays a quit in which the process stands still for longer than the page is given to answer. The
 * mocked bridge keeps the listener's callback in `page.answer`, so the test can answer as the page
 * would.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { InflightQa } from '#shared/questions/qa-save';
import { keepUnsavedRounds, listenForUnsavedRounds } from './rounds-hand-over';

/**
 * Hoisted because the mock factories run before the module's ordinary constants exist.
 */
const page = vi.hoisted(() => ({ answer: (_rounds: object): void => {} }));

vi.mock('../bridge/open-windows', () => ({ getFloatingWindow: () => undefined }));
vi.mock('../bridge/tell', () => ({ tell: () => true }));
vi.mock('../bridge/answer', () => ({
  listen(_name: string, { act }: { act: typeof page.answer }) {
    page.answer = act;
  },
}));

const round = (roundNum: number): InflightQa => ({
  roundNum,
  question: '问',
  answer: '答',
  sourceType: 'voice',
});

test('a page whose answer waits until the end is written is not given up, and adds to what is kept', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  listenForUnsavedRounds();
  const whose = { interviewId: 'interview', ownerId: 'owner' };
  const keepAnswers = vi.fn();
  const answersOf = () => [round(1), { ...round(2), answer: '答了一半' }];
  const done = keepUnsavedRounds(whose, { answersOf, keepAnswers });
  // A file that is held stops the core. The timers that ran out come before what was sent meanwhile.
  vi.advanceTimersByTime(2600);
  // Only now does the wait of 2500 ms begin. Had it begun before the 2600 ms above, it would be
  // over and round 2 would stay half answered.
  await vi.advanceTimersByTimeAsync(0);
  page.answer({ interviewId: 'interview', inflight: [round(2)] });
  await done;
  expect(keepAnswers).toHaveBeenCalledWith(whose, [round(1), round(2)]);
});
