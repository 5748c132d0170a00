/*
 * Checks when a link to the jobs that waits in the core is followed. The page opens at the login
 * under a catch-all route, so each step reads the router's path. The fake core answers each ask
 * from a queue.
 */
import { act, waitFor } from '@testing-library/react';
import { Outlet } from 'react-router-dom';
import { expect, test } from 'vitest';
import { FakeCore } from '../frame/testing/fake-core';
import { openRoutedPage } from '../frame/testing/open-page';
import { signIn } from '../frame/testing/sign-in';
import { JobsLinkOpener } from './jobs-link-opener';

test('a link waits for the login, wins over its way home, and is followed once', async () => {
  const core = new FakeCore();
  // Taken one per ask: true as the opener mounts, false for the first arrival, so the path stays
  // at /home, and true for the second. An empty queue gives false.
  const waiting = [true, false, true];
  core.answer('jobs:take-link', () => waiting.shift() ?? false);
  const element = (
    <>
      <JobsLinkOpener />
      <Outlet />
    </>
  );
  const router = openRoutedPage([{ element, children: [{ path: '*', element: null }] }], '/login');
  const path = () => router.state.location.pathname;
  const aMoment = () => act(() => new Promise((resolve) => setTimeout(resolve, 20)));
  await aMoment();
  expect(path()).toBe('/login');

  signIn('lin');
  await act(() => router.navigate('/home'));
  await waitFor(() => expect(path()).toBe('/jobs'));

  await act(() => router.navigate('/home'));
  core.tell('jobs:link-arrived');
  await aMoment();
  expect(path()).toBe('/home');
  core.tell('jobs:link-arrived');
  await waitFor(() => expect(path()).toBe('/jobs'));
});
