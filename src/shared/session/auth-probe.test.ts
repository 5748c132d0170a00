import { expect, test, vi } from 'vitest';
import { runAuthProbe } from '#shared/session/auth-probe';

const refused = { status: 401, errorCode: 'SESSION_REPLACED' };

test.each([
  { answer: undefined, outcome: 'ok' },
  { answer: new Error('offline'), outcome: 'kept' },
  { answer: { status: 503 }, outcome: 'kept' },
  { answer: refused, outcome: 'signed-out', reported: ['SESSION_REPLACED'] },
  { answer: refused, tokenAfter: 'renewed', outcome: 'kept' },
  { answer: undefined, isLoggedIn: false, outcome: 'signed-out' },
])('a session whose check gives $answer is $outcome', async (given) => {
  const { answer, tokenAfter = 'token', isLoggedIn = true, outcome, reported = [] } = given;
  let token = 'token';
  const onUnauthorized = vi.fn();

  const result = await runAuthProbe({
    token: () => token,
    isLoggedIn: () => isLoggedIn,
    onUnauthorized,
    probe: async () => {
      token = tokenAfter;
      if (answer) throw answer;
    },
  });

  expect(result).toBe(outcome);
  expect(onUnauthorized.mock.calls.flat()).toEqual(reported);
});
