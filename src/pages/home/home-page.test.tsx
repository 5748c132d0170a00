import { act, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { seedInterviews } from '../../../stand-ins/server/areas/interviews-seed';
import { startServerData } from '../frame/query/server-data';
import { useServerReach } from '../frame/root/server-reach';
import { FakeCore } from '../frame/testing/fake-core';
import { openPage } from '../frame/testing/open-page';
import { playServer } from '../frame/testing/server';
import { signIn } from '../frame/testing/sign-in';
import { HomePage } from './home-page';

const RECENT = 'GET /interviews';

const server = await playServer();
beforeEach(() => {
  new FakeCore();
  signIn('u1');
});

const openHome = (): void => openPage([{ path: '/', element: <HomePage /> }]);

test('recent interviews that didn’t load can be asked for again', async () => {
  const interviews = seedInterviews(Date.now());
  server.steer.next(RECENT).refuse(404);
  server.steer.next(RECENT).after(50).answer({ data: interviews, total: interviews.length });
  openHome();
  expect(screen.getByLabelText('最近面试加载中')).toBeTruthy();

  expect((await screen.findByRole('alert')).textContent).toContain('最近面试没加载成功');
  await userEvent.click(screen.getByRole('button', { name: '重试' }));
  expect(screen.getByLabelText('最近面试加载中')).toBeTruthy();
  expect(await screen.findByText('云杉智造')).toBeTruthy();
  expect(screen.getAllByRole('listitem')).toHaveLength(interviews.length);
});

test('what a silent server owes comes by itself once it answers', async () => {
  onTestFinished(startServerData());
  useServerReach.setState({ isSilent: true });
  server.steer.next(RECENT).staySilent();
  openHome();
  await vi.waitFor(() => expect(server.log).toHaveLength(1));

  server.steer.next(RECENT).answer({ data: seedInterviews(Date.now()), total: 3 });
  act(() => useServerReach.setState({ isSilent: false }));
  expect(await screen.findByText('云杉智造')).toBeTruthy();
});

test('who has had no interview yet is invited to the first', async () => {
  server.steer.next(RECENT).answer({ data: [], total: 0 });
  openHome();
  expect(await screen.findByText('还没有面试记录，开始你的第一场面试吧')).toBeTruthy();
});
