import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { newCue } from '../../../../stand-ins/server/steering';
import { useAuthStore } from '../session/auth-store';
import { playBrowser } from '../testing/browser';
import { FakeCore } from '../testing/fake-core';
import { playServer } from '../testing/server';
import { signIn } from '../testing/sign-in';
import { startLaunchAuthStateReporter } from './launch-auth-state-reporter';

const server = await playServer();
let core: FakeCore;
beforeEach(() => {
  playBrowser();
  core = new FakeCore();
  signIn('u1');
});

const reports = () =>
  core.heard.flatMap(([name, isIn]) => (name === 'launch:login-state' ? isIn : []));

test('the core hears that somebody is signed in once the server has said so, and when they leave', async () => {
  const answer = newCue();
  server.steer.next('GET /user/profile').until(answer).answer({ id: 'u1' });
  onTestFinished(startLaunchAuthStateReporter());
  await vi.waitFor(() => expect(server.log).toHaveLength(1));
  expect(reports()).toEqual([]);
  answer.give();
  await vi.waitFor(() => expect(reports()).toEqual([true]));
  useAuthStore.getState().logout();
  await vi.waitFor(() => expect(reports()).toEqual([true, false]));
});

test('a session that the server has ended is never reported as a login', async () => {
  server.steer.always('*').refuse(401, { errorCode: 'SESSION_REPLACED' });
  onTestFinished(startLaunchAuthStateReporter());
  await vi.waitFor(() => expect(reports()).toContain(false));
  expect(reports()).not.toContain(true);
});
