import { expect, onTestFinished, test, vi } from 'vitest';
import { keepUnsavedRounds, listenForUnsavedRounds } from './rounds-hand-over';

const page = vi.hoisted(() => ({ answer: (_rounds: object): void => {} }));

vi.mock('../bridge/open-windows', () => ({ getFloatingWindow: () => undefined }));
vi.mock('../bridge/tell', () => ({ tell: () => true }));
vi.mock('../bridge/answer', () => ({
  listen(_name: string, { act }: { act: typeof page.answer }) {
    page.answer = act;
  },
}));

test('a page whose answer waits until the end is written is not given up meanwhile', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  listenForUnsavedRounds();
  const whose = { interviewId: 'interview', ownerId: 'owner' };
  const keepAnswers = vi.fn();
  const done = keepUnsavedRounds(whose, { keepAnswers });
  // A file that is held stops the core. The timers that ran out come before what was sent meanwhile.
  vi.advanceTimersByTime(2600);
  await vi.advanceTimersByTimeAsync(0);
  page.answer({ interviewId: 'interview', inflight: [] });
  await done;
  expect(keepAnswers).toHaveBeenCalledWith(whose, []);
});
