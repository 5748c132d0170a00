/*
 * Renders the hooks that decide which areas are offered against a played server, and checks what
 * they show after an answer, a refusal or a cut connection. Replies are prepared for a route
 * before the request that should meet them, and the server's log then tells how many requests went
 * out. All tests share one query client, so its cache is emptied before each of them; an answer
 * left there would show before the server has spoken.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { act, renderHook, waitFor } from '@testing-library/react';
import type { PropsWithChildren } from 'react';
import { beforeEach, describe, expect, test } from 'vitest';
import { raw } from '../../../../stand-ins/server/replies';
import { newCue } from '../../../../stand-ins/server/steering';
import { queryClient } from '../query/query-client';
import { useAuthStore } from '../session/auth-store';
import { SIGNED_OUT } from '../session/session-record';
import { playServer } from '../testing/server';
import { signIn } from '../testing/sign-in';
import { notifyJobTargetsChanged } from './job-target-refresh';
import { useJobTargetCapabilities } from './use-job-target-capabilities';
import { useKnowledgeNavVisible } from './use-knowledge-nav-visible';
import { usePracticeCapabilities } from './use-practice-capabilities';

const PRACTICE = 'GET /practice/capabilities';
const KNOWLEDGE = 'GET /knowledge/capabilities';
const JOBS = 'GET /job-targets/capabilities';

const server = await playServer();

beforeEach(() => {
  queryClient.clear();
  signIn('u1');
});

function wrapper({ children }: PropsWithChildren) {
  return <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>;
}

const answers = (): number => server.log.length;

describe('an area is offered', () => {
  test.each([
    ['as the server says', () => server.steer.next(PRACTICE).answer({ enabled: true }), true],
    ['when the server is in trouble', () => server.steer.always(PRACTICE).refuse(500), true],
    ['when there is no connection', () => server.steer.always(PRACTICE).cut(), true],
    ['but not where it does not exist', () => server.steer.next(PRACTICE).refuse(404), false],
    [
      'in whatever words the server says so',
      () => server.steer.next(PRACTICE).answer(raw('text/plain', 'Not Found', { status: 404 })),
      false,
    ],
    [
      'but not where it is switched off',
      () => server.steer.next(PRACTICE).refuse(503, { errorCode: 'PRACTICE_DISABLED' }),
      false,
    ],
  ])('%s', async (_, prepare, offered) => {
    prepare();
    const { result } = renderHook(usePracticeCapabilities, { wrapper });
    // Without data and without a failure the probe is pending, which shows nothing yet.
    expect(result.current.visible).toBe(false);
    // The hook starts out hidden, so the cases that expect `false` would pass before any request
    // if this didn't wait for one.
    await waitFor(() => expect(answers()).toBeGreaterThan(0));
    await waitFor(() => expect(result.current.visible).toBe(offered));
  });

  test('to each user by an answer of their own, however late the one before comes', async () => {
    const [late, own] = [newCue(), newCue()];
    server.steer.next(PRACTICE).until(late).answer({ enabled: true });
    server.steer.next(PRACTICE).until(own).answer({ enabled: false });
    // Collects the value of every render: a single one that showed u1's `true` to u2 would stay in
    // the set.
    const seen = new Set<boolean>();
    const { result } = renderHook(
      () => {
        const practice = usePracticeCapabilities();
        seen.add(practice.visible);
        return practice;
      },
      { wrapper },
    );
    await waitFor(() => expect(server.log).toHaveLength(1));
    signIn('u2');
    await waitFor(() => expect(server.log).toHaveLength(2));
    // The answer for u1 arrives while u2 still waits. It belongs to the query key with u1's id, so
    // u2's view must not change.
    late.give();
    await waitFor(() => expect(server.log[0]?.status).not.toBeNull());
    own.give();
    await waitFor(() => expect(result.current.caps).toEqual({ enabled: false }));
    expect([...seen]).toEqual([false]);
  });

  test('to nobody who is not signed in', () => {
    // With no user id the query is disabled: there is neither data nor an error, and `ready` stays
    // false.
    act(() => useAuthStore.setState(SIGNED_OUT));
    const { result } = renderHook(useJobTargetCapabilities, { wrapper });
    expect([result.current.ready, answers()]).toEqual([false, 0]);
  });
});

test('what is known of job targets outlives a failed refresh', async () => {
  server.steer.next(JOBS).answer({ visible: false, boardVisible: true });
  const { result } = renderHook(useJobTargetCapabilities, { wrapper });
  await waitFor(() => expect(result.current.boardVisible).toBe(true));

  // The query keeps its last data beside the new error, and `caps` is read from that data.
  server.steer.next(JOBS).refuse(404);
  act(notifyJobTargetsChanged);
  await waitFor(() => expect(answers()).toBe(2));
  expect(result.current).toMatchObject({ ready: true, boardVisible: true, visible: false });
});

test('the knowledge entry stays while people are on its page', async () => {
  server.steer.next(KNOWLEDGE).answer({ acceptNewData: false, hasData: true });
  // Only the first question is answered with data. Each later one gets a 404, so the entry can
  // vanish only if it was asked for again.
  server.steer.always(KNOWLEDGE).refuse(404);
  const { result, rerender } = renderHook(useKnowledgeNavVisible, { initialProps: '/' });
  await waitFor(() => expect(result.current).toBe(true));

  rerender('/knowledge');
  rerender('/knowledge/bases');
  // While the entry is visible, paths under /knowledge return before anything is sent, so the
  // count stays at 1.
  expect([result.current, answers()]).toEqual([true, 1]);
  rerender('/jobs');
  await waitFor(() => expect(result.current).toBe(false));
});
