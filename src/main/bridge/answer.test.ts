/*
 * Checks what stands between a page and the core's handlers: the rule on the sender, then the
 * reading of the arguments. Electron is replaced by a stub whose `ipcMain` puts each registered
 * handler in a map under its name. `answer` and `listen` fill that map, and a fake window calls
 * the stored handler with an event made of its page and a frame. A name must be registered before
 * it is asked for, since asking for an unknown one quietly gives `undefined`.
 */
import type { BrowserWindow } from 'electron';
import * as v from 'valibot';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { answer, listen } from './answer';
import { noteMainWindow } from './open-windows';

/**
 * It has to lie under the stubbed `getAppPath`, followed by `dist/renderer/index.html`. The route
 * after the hash plays no part in the comparison.
 */
const OUR_PAGE = 'file:///opt/Quorvel/dist/renderer/index.html#/login';

type Handler = (event: unknown, ...args: unknown[]) => unknown;

/**
 * Hoisted because vitest moves `vi.mock` above the imports, where an ordinary constant would not
 * be initialised yet.
 */
const shell = vi.hoisted(() => ({ handlers: new Map<string, Handler>() }));

vi.mock('electron', () => ({
  app: { isPackaged: true, getAppPath: () => '/opt/Quorvel' },
  BrowserWindow: { fromWebContents: (page: { inWindow: boolean }) => (page.inWindow ? {} : null) },
  ipcMain: {
    handle: (name: string, handler: Handler) => shell.handlers.set(name, handler),
    on: (name: string, handler: Handler) => shell.handlers.set(name, handler),
  },
}));

/** A window that shows an address, with what its frames send to the core. */
function openWindow(address = OUR_PAGE, { inWindow = true, destroyed = false } = {}) {
  const page = { inWindow, mainFrame: { url: address }, isDestroyed: () => destroyed };
  const send = (frame: unknown, name: string, ...args: unknown[]) =>
    shell.handlers.get(name)?.({ sender: page, senderFrame: frame }, ...args);
  return {
    window: { webContents: page, isDestroyed: () => false } as unknown as BrowserWindow,
    ask: (name: string, ...args: unknown[]) => send(page.mainFrame, name, ...args),
    // The frame is a new object each time, so it is never the page's `mainFrame`, even with the
    // same address: frames are compared by identity.
    askFromFrame: (url: string, name: string) => send({ url }, name),
    // Electron gives a null `senderFrame` when the frame has navigated or gone before the message
    // is handled.
    askTooLate: (name: string) => send(null, name),
  };
}

beforeEach(() => {
  shell.handlers.clear();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

afterEach(() => vi.restoreAllMocks());

test('a trusted request is answered to our own page and refused to everybody else', () => {
  answer('app:quit', () => ({ ok: true as const }));

  expect(openWindow().ask('app:quit')).toEqual({ ok: true });

  // Functions, so that each refusal is thrown inside `expect`. The second has the right address
  // but the wrong frame; the last three keep the main frame and fail on address, window and
  // destroyed page in turn.
  const strangers = [
    () => openWindow().askFromFrame('https://open.weixin.qq.com/connect/qrconnect', 'app:quit'),
    () => openWindow().askFromFrame(OUR_PAGE, 'app:quit'),
    () => openWindow().askTooLate('app:quit'),
    () => openWindow('file:///home/me/index.html').ask('app:quit'),
    () => openWindow(OUR_PAGE, { inWindow: false }).ask('app:quit'),
    () => openWindow(OUR_PAGE, { destroyed: true }).ask('app:quit'),
  ];
  for (const ask of strangers) expect(ask).toThrow(new Error('IPC_SENDER_FORBIDDEN'));
});

test('a request of the main window gives other senders its refusal', () => {
  const main = openWindow();
  noteMainWindow(main.window);
  // A refusal that is a plain value becomes the reply, while an `Error`, as in the next request,
  // is thrown.
  answer('jobs:take-link', { refused: false, reply: () => true });
  answer('app:boot-id', { refused: new Error('NOT_YOURS'), reply: () => 'boot' });

  expect(main.ask('jobs:take-link')).toBe(true);
  expect(main.askFromFrame(OUR_PAGE, 'jobs:take-link')).toBe(false);
  expect(openWindow().ask('jobs:take-link')).toBe(false);
  expect(() => openWindow().ask('app:boot-id')).toThrow('NOT_YOURS');
});

test('a handler gets what was read and its sender, and nothing else that was sent', () => {
  const reply = vi.fn(() => undefined);
  answer('file:save', {
    read: [v.object({ defaultPath: v.string(), content: v.string() })],
    reply,
  });
  const { ask, window } = openWindow();

  // The schema drops `filePath`, which it doesn't name, and 'more' is dropped because there is no
  // second reader.
  ask('file:save', { defaultPath: 'a.json', content: '{}', filePath: '/etc/hosts' }, 'more');

  expect(reply.mock.calls).toEqual([
    [
      { defaultPath: 'a.json', content: '{}' },
      expect.objectContaining({ sender: window.webContents }),
    ],
  ]);
});

test('what cannot be read reaches no handler, and is answered as the request says', () => {
  const reply = vi.fn();
  const read = [v.string()] as const;
  answer('secret:seal', { read, reply });
  // The key alone counts: `unreadable: undefined` answers with `undefined`, whereas leaving it out
  // makes the request fail as above.
  answer('secret:open', { read, unreadable: undefined, reply });
  answer('app:open-link', {
    read,
    unreadable: (url) => ({ ok: false, error: `not ${url}` }),
    reply,
  });
  // A reader that gives `undefined` rejects its argument, so this one lets nothing through.
  listen('quit:answer', { read: [() => undefined], act: reply });
  const { ask } = openWindow();

  expect(() => ask('secret:seal', 7)).toThrow('IPC_ARGUMENTS_INVALID');
  expect(ask('secret:open')).toBeUndefined();
  expect(ask('app:open-link', 7)).toEqual({ ok: false, error: 'not 7' });
  ask('quit:answer', 7);
  expect(reply).not.toHaveBeenCalled();
});

test('a trusted message from a stranger is dropped, with one line in the log a minute', () => {
  const closed = vi.fn();
  listen('window:close', closed);
  const stranger = openWindow('https://elsewhere.example/');

  // The time of the last line is kept per name and outlives a test, so the one expected line needs
  // a name that no earlier test had rejected.
  for (let times = 0; times < 3; times++) stranger.ask('window:close');

  expect(closed).not.toHaveBeenCalled();
  expect(vi.mocked(console.warn).mock.calls).toEqual([
    ['[ipc] rejected untrusted sender on window:close'],
  ]);
});
