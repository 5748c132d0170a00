/*
 * Tests what the bridge lets through between a page and the core, with an event emitter in place
 * of the shell. Each test opens a page of its own, acts through the bridge as page code would, and
 * looks at what left the page or what its listeners heard. `tell` plays the core's part and emits
 * events towards the page.
 */
import { EventEmitter } from 'node:events';
import { expect, test } from 'vitest';
import { makeAppBridge } from './make-app-bridge';

/** The page's side of the shell: `core` says how a request ends, `sent` what left the page. */
function openPage(core: () => unknown = () => undefined) {
  const shell = new EventEmitter();
  const sent: unknown[][] = [];
  const bridge = makeAppBridge(
    Object.assign(shell, {
      // Records the request before the core's part runs, so a refused one is listed too. Being
      // async, it turns a throw of `core` into a rejection.
      invoke: async (...request: unknown[]) => {
        sent.push(request);
        return core();
      },
      send: (...message: unknown[]) => void sent.push(message),
    }),
    { platform: 'darwin', getSystemVersion: () => '15.4.0' },
  );
  // Pages are free to ask for names that their own types forbid.
  const page = bridge as unknown as {
    invoke(name: string, ...args: unknown[]): Promise<unknown>;
    send(name: string, ...args: unknown[]): void;
    on(name: string, listener: (...args: unknown[]) => void): () => void;
  };
  // The empty object takes the place of the shell's event, which must not reach a page's listener.
  return { page, sent, tell: (name: string, ...args: unknown[]) => shell.emit(name, {}, ...args) };
}

// The last name is one that every plain object inherits, so a careless lookup in an object would
// let it pass.
test.each(['window:minimize', 'App:version', 'prefs:patch', 'constructor'])(
  'a request by the name %s never leaves the page',
  async (name) => {
    const { page, sent } = openPage();
    await expect(page.invoke(name)).rejects.toThrow(new Error(`IPC invoke blocked: ${name}`));
    expect(sent).toEqual([]);
  },
);

test('a message outside the list is dropped without a word', () => {
  const { page, sent } = openPage();
  // Allowed as a request, as the next test shows, but that doesn't let it pass as a message.
  page.send('app:quit');
  page.send('ambient:muted', 7);
  expect(sent).toEqual([['ambient:muted', 7]]);
});

// Both the shell's preamble and the name of the error's class have to go.
test.each([
  ["Error invoking remote method 'app:quit': Error: IPC_SENDER_FORBIDDEN", 'IPC_SENDER_FORBIDDEN'],
  ["Error invoking remote method 'app:quit': TypeError: no window", 'no window'],
])('a refusal of the core reaches the page as its bare message', async (fromShell, message) => {
  const { page } = openPage(() => {
    throw new Error(fromShell);
  });
  await expect(page.invoke('app:quit')).rejects.toThrow(new Error(message));
});

test('each subscription hears the payload alone, until its own end', () => {
  const { page, tell } = openPage();
  const heard: unknown[][] = [];
  const listener = (...payload: unknown[]) => void heard.push(payload);
  const endFirst = page.on('app:navigate', listener);
  // The same function a second time is a subscription of its own. Ending the first one, even
  // twice, must leave this one, so '/about' is heard twice and '/jobs' once.
  page.on('app:navigate', listener);
  page.on('app:version', listener);

  tell('app:navigate', '/about');
  endFirst();
  endFirst();
  tell('app:navigate', '/jobs');
  tell('app:version', 'not an event');

  expect(heard).toEqual([['/about'], ['/about'], ['/jobs']]);
});

test('a click that has opened the window waits for the first listener, and for no later one', () => {
  const { page, tell } = openPage();
  const heard: unknown[] = [];
  const listen = (name: string) => page.on(name, (payload) => void heard.push(payload));

  // Nobody listens yet. The later click replaces this one, and the card event isn't kept at all.
  tell('reminder:open-entry', 'overtaken');
  tell('reminder:open-entry', 'early');
  tell('reminder:card-changed', 'of another kind');
  listen('reminder:card-changed');
  // Gets 'early' while subscribing and ends at once. The click after it finds no listener and is
  // not kept again, so the last listener hears nothing.
  listen('reminder:open-entry')();
  tell('reminder:open-entry', 'between two listeners');
  listen('reminder:open-entry');

  expect(heard).toEqual(['early']);
});
