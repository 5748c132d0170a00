import runtimeConsole from 'node:console';
import { setImmediate as nextTurn, setTimeout as wait } from 'node:timers/promises';
import { cleanup, configure, getConfig } from '@testing-library/react';
import { actDestroy as forgetToasts } from 'antd/lib/message';
import { afterAll, afterEach, vi } from 'vitest';
import type { StateCreator, StoreApi } from 'zustand';
import { watchListeners, watchMembers, watchTimers } from './leftovers';

/**
 * Runs before each file of page tests, all of which share one page. A test finds nothing drawn,
 * nothing stored and every store as it was made; a file also finds no timer, listener or patch of
 * the one before it.
 */

const { asyncWrapper } = getConfig();
configure({
  // A machine that runs all tests at once may take longer than a second to draw what they wait for.
  asyncUtilTimeout: 15_000,
  // Effects run one turn after their drawing. The library waits a millisecond for them, which on a
  // busy machine is over before that turn, and a test would go on with a page that doesn't listen yet.
  asyncWrapper: (waiting) => asyncWrapper(() => waiting().finally(nextTurn)),
});

/*
 * Like a browser, the page environment writes down every request that fails, and many tests let
 * requests fail. Its console is the runtime's own, so the one of the tests and of the code under
 * test still speaks.
 */
runtimeConsole.error = () => {};

const stores = vi.hoisted((): StoreApi<unknown>[] => []);

vi.mock('zustand', async (original) => {
  const zustand = await original<typeof import('zustand')>();
  const create = (state: StateCreator<unknown>) => {
    const store = zustand.create(state);
    stores.push(store);
    return store;
  };
  return {
    ...zustand,
    create: (state?: StateCreator<unknown>) => (state ? create(state) : create),
  };
});

/** A test that starts no server reaches none: at the usual address the application may be running. */
vi.mock('#shared/deployment-settings', async (original) => ({
  ...(await original<object>()),
  DEV_API_BASE: 'http://127.0.0.1:1/api/v1',
}));

const ends = [
  ...watchTimers(),
  ...[window, document].map(watchListeners),
  ...[navigator, Storage.prototype, Element.prototype, HTMLElement.prototype].map(watchMembers),
];

/**
 * The environment binds a storage's methods at their first use, and can't take a spy off them. In a
 * browser they are always those of the class.
 */
function renewStorage(): void {
  for (const storage of [localStorage, sessionStorage]) {
    for (const name of ['getItem', 'setItem', 'removeItem', 'clear'] as const) {
      const value = (...args: unknown[]) => Reflect.apply(Storage.prototype[name], storage, args);
      Object.defineProperty(storage, name, { value, configurable: true, writable: true });
    }
    storage.clear();
  }
}

renewStorage();

function clearBody(): void {
  forgetToasts();
  document.body.replaceChildren();
}

afterEach(() => {
  cleanup();
  for (const store of stores) store.setState(store.getInitialState(), true);
  renewStorage();
  clearBody();
  for (const element of [document.documentElement, document.body]) {
    for (const name of element.getAttributeNames()) element.removeAttribute(name);
  }
  location.hash = '';
});

afterAll(async () => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
  // What has begun gets some turns to end. On a busy machine a time alone might pass in a single one.
  for (let turn = 0; turn < 5; turn++) await wait(2);
  for (const end of ends) end();
  // A toast may have come in these turns.
  clearBody();
  Reflect.deleteProperty(window, 'appBridge');
});
