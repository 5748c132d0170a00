/*
 * Opens the real route tree over a few made-up pages and hosts and checks what a person then sees.
 * openWindow loads the hosts as a main window would, hands them and the routes down through
 * AreasContext, and gives back the router, so that a test can also move through the history. The
 * failures come from loaders that reject, from a page that throws, and from a server that answers
 * 503 to everything.
 */
import { act, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import type { ReactNode } from 'react';
import { type DataRouter, Outlet, useLocation } from 'react-router-dom';
import { beforeEach, expect, test, vi } from 'vitest';
import { useAuthStore } from '../session/auth-store';
import { SIGNED_OUT } from '../session/session-record';
import { FakeCore } from '../testing/fake-core';
import { openRoutedPage } from '../testing/open-page';
import { playServer } from '../testing/server';
import { signIn } from '../testing/sign-in';
import { type AreaRoute, AreasContext, type Host, loadHosts } from './areas';
import { routeTree } from './routes';

const server = await playServer();
beforeEach(() => {
  // loadHosts logs each host that it leaves out, and the failures here are wanted.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  new FakeCore();
});

/**
 * Rejects as an import of missing code does, and fits the loader of a page as well as that of a
 * host.
 */
const gone = () => Promise.reject(new Error('The file is gone.'));

async function openWindow(at: string, routes: AreaRoute[], all: Host[] = []): Promise<DataRouter> {
  const areas = { routes, hosts: await loadHosts(all, 'main') };
  const element = (
    <AreasContext value={areas}>
      <Outlet />
    </AreasContext>
  );
  return openRoutedPage([{ element, children: routeTree(routes) }], at);
}

test('a page whose code can’t be loaded gives the error screen, and reloading is all it offers', async () => {
  // This kind of route stands outside the gate and the layout, so nobody has to sign in, and the
  // failure reaches the outer error element.
  await openWindow('/floating', [{ path: '/floating', stands: 'in its own window', load: gone }]);

  expect(await screen.findByRole('heading', { name: '页面出了点问题' })).toBeTruthy();
  expect(screen.getByRole('button', { name: '重新加载应用' })).toBeTruthy();
  expect(screen.queryByRole('button', { name: '重试' })).toBeNull();
});

test('a page that can’t draw its data fails in its own place, and can be tried again', async () => {
  // The gate's question about the session gets the 503 too, which is no refusal, so u1 still comes
  // in.
  server.steer.always('*').refuse(503);
  signIn('u1');
  // The mock is the page component itself: it throws at each drawing until it is given a value to
  // return.
  const draw = vi.fn((): ReactNode => {
    throw new TypeError('not a list');
  });
  await openWindow('/', [{ path: '/', stands: 'in the layout', load: async () => draw }]);

  const retry = await screen.findByRole('button', { name: '重试' });
  // The page's error element sits below the layout, so the sidebar with its link is still drawn.
  expect(screen.getByRole('link', { name: '首页' })).toBeTruthy();
  draw.mockReturnValue(<p>home page</p>);
  await userEvent.click(retry);
  expect(await screen.findByText('home page')).toBeTruthy();
});

test('a window has its own hosts, and opens without one that can’t be loaded', async () => {
  const saying = (text: string) => async () => () => <p>{text}</p>;
  await openWindow(
    '/login',
    [{ path: '/login', stands: 'before the login', load: saying('login page') }],
    [
      { windows: ['main'], place: 'beside the pages', load: gone },
      { windows: ['main'], place: 'beside the pages', load: saying('for this window') },
      { windows: ['floating'], place: 'beside the pages', load: saying('for another') },
    ],
  );

  expect(await screen.findByText('login page')).toBeTruthy();
  expect(screen.getByText('for this window')).toBeTruthy();
  expect(screen.queryByText('for another')).toBeNull();
});

const Form = () => <p>filled with {useLocation().state?.job ?? 'nothing'}</p>;

test('who goes back finds a page filled as before, unless somebody else has opened it', async () => {
  server.steer.always('*').refuse(503);
  const load = async () => Form;
  const router = await openWindow('/', [
    { path: '/login', stands: 'before the login', load },
    { path: '/', stands: 'in the layout', load },
    { path: '/form', stands: 'in the layout', load },
  ]);
  // The note left by u1 lets u1 in again and turns u2 away. With the notes cleared, a filled entry
  // that is reached by going back counts as nobody's, so u2 finds it empty as well.
  for (const [userId, isCacheCleared, found] of [
    ['u1', false, 'a job'],
    ['u2', false, 'nothing'],
    ['u2', true, 'nothing'],
  ] as const) {
    signIn('u1');
    await act(() => router.navigate('/form', { state: { job: 'a job' } }));
    await act(() => router.navigate('/'));
    if (isCacheCleared) sessionStorage.clear();
    // The gate replaces the entry of the home page with the login page, so one step back still
    // leads to the form.
    act(() => useAuthStore.setState(SIGNED_OUT));
    signIn(userId);
    await act(() => router.navigate(-1));
    await screen.findByText(`filled with ${found}`);
    // The home and login pages draw Form too, and can say "nothing" themselves, so the text alone
    // doesn't prove where the window is.
    expect(router.state.location.pathname).toBe('/form');
  }
});
