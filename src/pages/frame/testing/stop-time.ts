import { act } from '@testing-library/react';
import { onTestFinished, vi } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { pageClock } from '../time/page-clock';

/**
 * For the rest of the test the page's time stands still, so that no limit runs out on a busy
 * machine. Gives the way to let some pass.
 */
export function stopTime(): (ms: number) => Promise<void> {
  const clock = new FakeClock(Date.now());
  const spies = [
    vi.spyOn(pageClock, 'now').mockImplementation(() => clock.now()),
    vi.spyOn(pageClock, 'setTimeout').mockImplementation((run, ms) => clock.setTimeout(run, ms)),
    vi.spyOn(pageClock, 'clearTimeout').mockImplementation((timer) => clock.clearTimeout(timer)),
  ];
  onTestFinished(() => {
    for (const spy of spies) spy.mockRestore();
  });
  return (ms) => act(() => clock.advance(ms));
}
