/*
 * Checks the client's defaults for failing reads, with fake timers running the retry delay.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createDesktopQueryClient } from './query-client';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a read that fails is tried twice, also while the computer is offline', async () => {
  const client = createDesktopQueryClient();
  client.mount();
  window.dispatchEvent(new Event('offline'));
  const startedMs = Date.now();
  const triedAtMs: number[] = [];
  const read = client.fetchQuery({
    queryKey: ['account', 'profile'],
    queryFn: async () => {
      // The first try notes 0, the second 800, after one retry delay.
      triedAtMs.push(Date.now() - startedMs);
      throw { status: 503 };
    },
  });
  // Caught before the clock moves, or the rejection would count as unhandled.
  const outcome = read.catch(() => 'failed');
  await vi.advanceTimersByTimeAsync(10_000);
  expect([await outcome, triedAtMs]).toEqual(['failed', [0, 800]]);
});
