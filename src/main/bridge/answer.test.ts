import type { BrowserWindow } from 'electron';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { noteMainWindow } from '../windows/open-windows';
import { answer, listen } from './answer';

const OUR_PAGE = 'file:///opt/Quorvel/dist/renderer/index.html#/login';

type Handler = (event: unknown, ...args: unknown[]) => unknown;

const shell = vi.hoisted(() => ({ handlers: new Map<string, Handler>() }));

vi.mock('electron', () => ({
  app: { isPackaged: true },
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
    askFromFrame: (url: string, name: string) => send({ url }, name),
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
  answer('jobs:take-link', () => true, false);
  answer('practice:end', () => 'ended', new Error('PRACTICE_SENDER_FORBIDDEN'));

  expect(main.ask('jobs:take-link')).toBe(true);
  expect(main.askFromFrame(OUR_PAGE, 'jobs:take-link')).toBe(false);
  expect(openWindow().ask('jobs:take-link')).toBe(false);
  expect(() => openWindow().ask('practice:end')).toThrow('PRACTICE_SENDER_FORBIDDEN');
});

test('a trusted message from a stranger is dropped, with one line in the log a minute', () => {
  const closed = vi.fn();
  listen('window:close', closed);
  const stranger = openWindow('https://elsewhere.example/');

  for (let times = 0; times < 3; times++) stranger.ask('window:close');

  expect(closed).not.toHaveBeenCalled();
  expect(vi.mocked(console.warn).mock.calls).toEqual([
    ['[ipc] rejected untrusted sender on window:close'],
  ]);
});
