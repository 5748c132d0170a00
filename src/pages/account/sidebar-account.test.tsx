import { screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { useAuthStore } from '../frame/session/auth-store';
import { playBrowser } from '../frame/testing/browser';
import { FakeCore } from '../frame/testing/fake-core';
import { openPage } from '../frame/testing/open-page';
import { playServer } from '../frame/testing/server';
import { signIn } from '../frame/testing/sign-in';
import { SidebarAccount } from './sidebar-account';

const server = await playServer();

test('people see whose account it is, and can sign out of it', async () => {
  server.steer.always('*').answer({});
  playBrowser();
  new FakeCore('win32');
  signIn('7b0a5f5e-6a43-4a1b-8a8f-0d9b6b1d2c11');
  openPage([
    { path: '/', element: <SidebarAccount /> },
    { path: '/login', element: <p>login page</p> },
  ]);
  const row = screen.getByRole('button', { name: '林知夏' });
  await userEvent.click(row);
  expect(await screen.findByText('199****1234')).toBeTruthy();
  await userEvent.keyboard('{Escape}');
  expect(document.activeElement).toBe(row);

  await userEvent.click(row);
  await userEvent.click(screen.getByRole('button', { name: '退出登录' }));
  await userEvent.click(await screen.findByRole('button', { name: '退出' }));
  await waitFor(() => expect(useAuthStore.getState().isLoggedIn).toBe(false));
});
