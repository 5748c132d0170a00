/*
 * Covers when a failed read is tried again and when cached server data is dropped. The second test
 * drives the account scope by hand: it edits a plain session object, calls the captured listener,
 * and reads the order of effects from one shared log.
 */
import { expect, test } from 'vitest';
import { ApiFailure } from '#shared/api/failure';
import { FakeStorage } from '#shared/base/testing/fake-storage';
import { installAccountScope } from '#shared/query/account-scope';
import { shouldRetryQuery } from '#shared/query/retry';
import { readAccountConfig, writeAccountConfig } from '#shared/remote-config/persisted';

const answered = (status: number) => ({ status });

test.each([
  ['no answer at all', {}, true],
  ['a server in trouble', answered(503), true],
  ['a wrong request', answered(422), false],
  ['too many requests', answered(429), false],
  ['a request that was called off', new ApiFailure('aborted'), false],
  ['a fetch that was called off', { name: 'AbortError' }, false],
])('after %s, another try: %o %s', (_, error, retried) => {
  // The first argument is the number of failures so far; at 1 the single retry is used up,
  // whatever the error.
  expect([shouldRetryQuery(0, error), shouldRetryQuery(1, error)]).toEqual([retried, false]);
});

test('server data goes with its user and its server, and outlives a new token', () => {
  const session = { userId: 'u1' as string | null, apiBase: 'https://a/v1' };
  const storage = new FakeStorage();
  const happened: string[] = [];
  let changed = (): void => {};
  const config = { jobTarget: { visible: true } };
  // Stored before the scope is installed, so the first sync must keep what belongs to the current
  // user.
  writeAccountConfig(storage, session.apiBase, 'u1', config);

  installAccountScope({
    userId: () => session.userId,
    apiBase: () => session.apiBase,
    storage,
    subscribe: (onChange) => {
      changed = onChange;
      return () => {};
    },
    client: {
      cancelQueries: () => happened.push('cancelled'),
      clear: () => happened.push('cleared'),
    },
    onAccountChanged: (userId) => happened.push(`now ${userId}`),
  });
  // Nothing differs yet, so the listener returns early and the log stays empty.
  changed();
  expect([happened, readAccountConfig(storage, 'https://a/v1/', 'u1')]).toEqual([[], config]);

  session.userId = null;
  changed();
  // The user stays null here, so the new server alone must trigger the second round.
  session.apiBase = 'https://b/v1';
  changed();
  // Cancelling comes before clearing, or a late answer could refill the emptied cache.
  expect(happened).toEqual([
    ...['cancelled', 'cleared', 'now null'],
    ...['cancelled', 'cleared', 'now null'],
  ]);
  expect(storage.entries.size).toBe(0);
});
