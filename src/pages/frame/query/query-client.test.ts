import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createDesktopQueryClient } from './query-client';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a read from a server in trouble is tried twice, and then failed', async () => {
  const startedMs = Date.now();
  const triedAtMs: number[] = [];
  const read = createDesktopQueryClient().fetchQuery({
    queryKey: ['account', 'profile'],
    queryFn: async () => {
      triedAtMs.push(Date.now() - startedMs);
      throw { response: { status: 503 } };
    },
  });
  const outcome = read.catch(() => 'failed');
  await vi.advanceTimersByTimeAsync(10_000);
  expect([await outcome, triedAtMs]).toEqual(['failed', [0, 800]]);
});
