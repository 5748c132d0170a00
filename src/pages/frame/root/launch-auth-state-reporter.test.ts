/*
 * Checks what the reporter tells the core about the login, and which requests go out around that.
 * Each test has a core of its own and starts signed in; replies are held back with cues where the
 * order matters. The last part swaps in a login that looks a day old and follows its renewal.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { LOGIN } from '../../../../stand-ins/server/seed';
import { newCue } from '../../../../stand-ins/server/steering';
import { useAuthStore } from '../session/auth-store';
import { playBrowser } from '../testing/browser';
import { FakeCore } from '../testing/fake-core';
import { playServer } from '../testing/server';
import { signIn } from '../testing/sign-in';
import { startLaunchAuthStateReporter } from './launch-auth-state-reporter';

const DAY_MS = 86_400_000;
const [ASK, RENEW] = ['GET /user/profile', 'POST /auth/refresh'] as const;

const server = await playServer();
let core: FakeCore;
beforeEach(() => {
  playBrowser();
  core = new FakeCore();
  signIn('u1');
});

/**
 * Other messages become empty lists, which flatMap drops, so the reported values remain in their
 * order, such as [true, false].
 */
const reports = () =>
  core.heard.flatMap(([name, isIn]) => (name === 'launch:login-state' ? isIn : []));

test('the core hears that somebody is signed in once the server has said so, and when they leave', async () => {
  const answer = newCue();
  server.steer.next('GET /user/profile').until(answer).answer({ id: 'u1' });
  onTestFinished(startLaunchAuthStateReporter());
  await vi.waitFor(() => expect(server.log).toHaveLength(1));
  // The store already counts u1 as signed in, but that isn't reported before the server's answer.
  expect(reports()).toEqual([]);
  answer.give();
  await vi.waitFor(() => expect(reports()).toEqual([true]));
  useAuthStore.getState().logout();
  await vi.waitFor(() => expect(reports()).toEqual([true, false]));
});

test('a session that the server has ended is never reported as a login', async () => {
  server.steer.always('*').refuse(401, { errorCode: 'SESSION_REPLACED' });
  onTestFinished(startLaunchAuthStateReporter());
  // May come twice: from the subscription when the store ends the session, and from confirmSession
  // afterwards.
  await vi.waitFor(() => expect(reports()).toContain(false));
  expect(reports()).not.toContain(true);
});

describe('a login that is a day old', () => {
  beforeEach(() => {
    // The server's clock stays behind by a day, so that its new tokens look as old.
    server.steer.passTime(-DAY_MS);
    // All tests here share one server, so its clock has to be set right again.
    onTestFinished(() => server.steer.passTime(DAY_MS));
    const { token, user, refreshToken } = server.steer.signIn(LOGIN.phone, 'this computer');
    useAuthStore.getState().adoptLogin(token, user, refreshToken);
  });
  const requests = () => server.log.map(({ request }) => request);
  /** Whoever asks for new tokens does so under this lock. */
  const renewed = () => navigator.locks.request('quorvel-session-refresh', async () => {});

  // Comes first: a window doesn't renew its login by itself twice a day.
  test('is renewed as the window opens, once the server answers, and nothing waits for that', async () => {
    const { token } = useAuthStore.getState();
    // The cut request throws before renewAgedLogin is reached, so no RENEW follows. The session
    // itself stays, and is reported as a login.
    server.steer.next(ASK).cut();
    onTestFinished(startLaunchAuthStateReporter());
    await vi.waitFor(() => expect(reports()).toEqual([true]));
    await renewed();
    expect(requests()).toEqual([ASK]);

    const newTokens = newCue();
    server.steer.next(RENEW).until(newTokens).work();
    onTestFinished(startLaunchAuthStateReporter());
    // The second true arrives while RENEW is still held back, which shows that the report doesn't
    // wait for new tokens.
    await vi.waitFor(() => expect(reports()).toEqual([true, true]));
    newTokens.give();
    await renewed();
    expect(requests()).toEqual([ASK, ASK, RENEW]);
    expect(useAuthStore.getState().token).not.toBe(token);
  });

  test('is renewed once where the first answer is a 401', async () => {
    server.steer.next(ASK).refuse(401);
    onTestFinished(startLaunchAuthStateReporter());
    await vi.waitFor(() => expect(reports()).toEqual([true]));
    await renewed();
    // The 401 brings the renewal and the question is put again; renewAgedLogin then adds no second
    // RENEW.
    expect(requests()).toEqual([ASK, RENEW, ASK]);
  });
});
