/*
 * Checks that the configuration outlives a visit, belongs to the right user and survives a failing
 * server, and that BootGate opens on it. Each test starts with empty storage, a new visit and u1
 * signed in. Replies are queued on the played server before anything asks for them.
 */
import { act, cleanup, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { queryClient } from '../query/query-client';
import { startServerData } from '../query/server-data';
import { useAuthStore } from '../session/auth-store';
import { SIGNED_OUT } from '../session/session-record';
import { playServer } from '../testing/server';
import { signIn } from '../testing/sign-in';
import { BootGate } from './boot-gate';
import { useRemoteConfigStore } from './remote-config-store';

const PROVIDERS = 'GET /auth/providers';
const JOBS = 'GET /job-targets/capabilities';

const server = await playServer();
let stop = (): void => {};

beforeEach(() => {
  // Comes before visit(), which keeps what is stored and would carry it over from the test before.
  localStorage.clear();
  visit();
  signIn('u1');
});
afterEach(() => {
  cleanup();
  stop();
});

/** Opens the pages anew: what is in memory is gone, what is stored isn't. */
function visit(): void {
  stop();
  queryClient.clear();
  stop = startServerData();
}

const config = () => useRemoteConfigStore.getState();

test('what the server allows is there at the next visit, for the same user', async () => {
  server.steer.next(PROVIDERS).answer({ wechatLogin: true });
  server.steer.next(JOBS).answer({ visible: true, schedule: { visible: false } });
  await Promise.all([config().refreshGlobal(), config().refreshAccount()]);

  visit();
  const known = { auth: { wechatLogin: true } };
  const own = { jobTarget: { visible: true, scheduleVisible: false } };
  expect(config()).toMatchObject({ global: known, account: own });
  signIn('u2');
  // The global part is stored for the server's address alone, so u2 has it too; the account part
  // is stored under the id of u1.
  expect([config().global, config().account]).toEqual([known, undefined]);
});

test('an answer for the user before is dropped', async () => {
  server.steer.next(JOBS).after(50).answer({ visible: true });
  const refreshed = config().refreshAccount();
  signIn('u2');
  await refreshed;
  // The question did go out, so the account is missing because refreshAccount found another user
  // id after its wait.
  await vi.waitFor(() => expect(server.log).toHaveLength(1));
  expect(config().account).toBeUndefined();
});

test('what is known stays when the server fails', async () => {
  server.steer.next(PROVIDERS).answer({ wechatLogin: true });
  await config().refreshGlobal();
  // With the first reply still cached, fetchQuery might give that back and never meet the 404.
  queryClient.clear();
  server.steer.next(PROVIDERS).refuse(404);
  await config().refreshGlobal();
  expect(config().global).toEqual({ auth: { wechatLogin: true } });
});

test('the first screen gives way to the page, at once where nothing has to be asked', async () => {
  act(() => useAuthStore.setState(SIGNED_OUT));
  const gate = <BootGate fallback="正在准备…">首页</BootGate>;
  server.steer.next(PROVIDERS).answer({ wechatLogin: true });
  render(gate);
  expect(screen.queryByText('首页')).toBeNull();
  await screen.findByText('首页');

  cleanup();
  visit();
  render(gate);
  // Looked up without waiting: the stored reply has to open the gate in the very first draw.
  expect(screen.queryByText('首页')).not.toBeNull();
  // It may have changed since.
  await vi.waitFor(() => expect(server.log).toHaveLength(2));

  // Who signs in later has a configuration, too.
  server.steer.next(JOBS).answer({ visible: true });
  signIn('u2');
  await vi.waitFor(() => expect(config().account).toEqual({ jobTarget: { visible: true } }));
});
