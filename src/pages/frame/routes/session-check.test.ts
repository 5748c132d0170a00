/*
 * Plays the server's part by hand against a SessionCheck on a fake clock. Each probe leaves its
 * promise in a list, a test settles the latest one through answer, and two flags tell whether the
 * person was let in and is still signed in.
 */
import { beforeEach, expect, test } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { SessionCheck } from './session-check';

/**
 * A probe that fails with this counts as a refusal; a plain Error counts as a lost connection.
 */
const REFUSAL = { status: 401, errorCode: 'SESSION_REPLACED' };

let clock: FakeClock;
let check: SessionCheck;
/**
 * One entry for each probe, so the length tells how often the server was asked.
 */
let questions: { confirm(): void; fail(reason: unknown): void }[];
let isLoggedIn: boolean;
let isIn: boolean;

beforeEach(() => {
  clock = new FakeClock();
  questions = [];
  isLoggedIn = true;
  isIn = false;
  const session = {
    probe: () =>
      new Promise<void>((confirm, fail) => {
        questions.push({ confirm, fail });
      }),
    token: () => 'token',
    isLoggedIn: () => isLoggedIn,
    onUnauthorized: () => {
      isLoggedIn = false;
    },
  };
  check = new SessionCheck(session, clock);
});

/**
 * Gives back what ends the waiting, as a gate that goes away would call it.
 */
const arrive = () =>
  check.run(() => {
    isIn = true;
  });

async function answer(how: 'confirm' | 'no connection' | 'refuse'): Promise<void> {
  const question = questions.at(-1);
  if (how === 'confirm') question?.confirm();
  else question?.fail(how === 'refuse' ? REFUSAL : new Error(how));
  // No time passes, but the handlers of the settled promise get to run before the test looks.
  await clock.advance(0);
}

test('people come in once the server has confirmed them, and are not asked about again', async () => {
  arrive();
  expect(isIn).toBe(false);
  await answer('confirm');
  expect(isIn).toBe(true);

  isIn = false;
  arrive();
  // Once passed, run calls back at once, so there is nothing to wait for.
  expect(isIn).toBe(true);
  expect(questions).toHaveLength(1);
  // The confirmation has cleared the timer for a slow server, and no second question is planned.
  expect(clock.waiting).toBe(0);
});

test('a slow server keeps people waiting for eight seconds, and may still sign them out', async () => {
  arrive();
  await clock.advance(7_999);
  expect(isIn).toBe(false);
  await clock.advance(1);
  expect(isIn).toBe(true);
  // Letting people in after 8,000 ms doesn't give up the question, so its late answer still
  // counts.
  await answer('refuse');
  expect(isLoggedIn).toBe(false);
});

test('a lost connection keeps nobody out; the server is asked once more', async () => {
  arrive();
  await answer('no connection');
  expect({ isIn, isLoggedIn }).toEqual({ isIn: true, isLoggedIn: true });

  await clock.advance(15_000);
  expect(questions).toHaveLength(2);
  await answer('refuse');
  expect(isLoggedIn).toBe(false);
});

test('who signs in next is checked anew, and nothing is asked about the one before', async () => {
  arrive();
  await answer('no connection');
  check.forget();
  isIn = false;
  arrive();
  expect(isIn).toBe(false);
  await answer('confirm');
  await clock.advance(15_000);
  // One question for each person. Had forget left the retry of the first one running, there would
  // be a third by now.
  expect(questions).toHaveLength(2);
});

test('an answer for a gate that has gone lets nobody in', async () => {
  const leave = arrive();
  leave();
  await answer('confirm');
  expect({ isIn, passed: check.passed }).toEqual({ isIn: false, passed: false });
});
