/*
 * Checks whether a request of the core moves the router or calls up the About panel. The session
 * promise is opened by hand, so a test can place its events before or after that moment.
 */
import { createMemoryRouter } from 'react-router-dom';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AreaRoute } from '../routes/areas';
import { useAuthStore } from '../session/auth-store';
import { SIGNED_OUT } from '../session/session-record';
import { FakeCore } from '../testing/fake-core';
import { signIn } from '../testing/sign-in';
import { startNavigationRequestListener } from './navigation-request-listener';

/**
 * Takes every path and draws nothing; only the pathname is looked at.
 */
const router = createMemoryRouter([{ path: '*', element: null }]);
const routes: AreaRoute[] = [{ path: '/', stands: 'in the layout', load: async () => () => null }];

let core: FakeCore;
let openSession: () => void;
let stop: () => void;
beforeEach(async () => {
  core = new FakeCore();
  // The router is shared, so each test starts from a path that none asks for: still being there
  // means that nothing moved.
  await router.navigate('/nowhere');
  useAuthStore.setState(SIGNED_OUT);
  const session = new Promise<void>((resolve) => {
    openSession = resolve;
  });
  stop = startNavigationRequestListener(router, routes, session);
});
afterEach(() => stop());

const place = () => router.state.location.pathname;
const hasAboutPanel = () => core.heard.some(([name]) => name === 'app:about-panel');

test('what the core asks for while the page still starts is done once the session is known', async () => {
  core.tell('app:navigate', '/');
  // Comes after the request on purpose: the token is read only once the session is known, so this
  // login still counts.
  signIn('u1');
  expect(place()).toBe('/nowhere');
  openSession();
  await vi.waitFor(() => expect(place()).toBe('/'));
});

test('without a login only the login page opens; for the rest the system’s About panel shows', async () => {
  openSession();
  core.tell('app:navigate', '/');
  await vi.waitFor(() => expect(hasAboutPanel()).toBe(true));
  expect(place()).toBe('/nowhere');

  core.tell('app:navigate', '/login');
  await vi.waitFor(() => expect(place()).toBe('/login'));
});
