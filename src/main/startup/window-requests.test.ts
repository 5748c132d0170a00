/*
 * Calls the registered requests as a page would. A running interview or practice must survive a
 * request to restart or to reset the microphone, and the floating window must make way for file
 * dialogs. The mocked electron keeps each handler under its name, ask calls it, and shell.done
 * records what followed, in order.
 */
import type { BrowserWindow } from 'electron';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { setInterviewActive } from '../activity/interview-state';
import { setPracticeActive } from '../activity/practice-state';
import { noteFloatingWindow, noteMainWindow } from '../bridge/open-windows';
import { registerPermissionIPC } from '../permissions/permission-ipc';
import { registerWindowIPC } from './window-requests';

const shell = vi.hoisted(() => ({
  handlers: new Map<string, (...args: unknown[]) => unknown>(),
  /** What happened, in order. */
  done: [] as string[],
}));

vi.mock('electron', () => {
  // Answers like a person who closes the dialog without choosing, for opening and saving alike.
  const cancelled = async () => {
    shell.done.push('dialog');
    return { filePaths: [], filePath: '' };
  };
  return {
    app: {
      isPackaged: false,
      getAppPath: () => '/opt/Quorvel',
      relaunch: () => shell.done.push('relaunch'),
      quit: () => shell.done.push('quit'),
    },
    BrowserWindow: { getAllWindows: () => [] },
    dialog: { showOpenDialog: cancelled, showSaveDialog: cancelled },
    ipcMain: {
      // A later registration replaces the earlier one, so registering before each test works; the
      // real ipcMain.handle throws for a name that is taken.
      handle: (name: string, handler: () => unknown) => shell.handlers.set(name, handler),
      on() {},
    },
  };
});
vi.mock('../bridge/trusted', () => ({ isTrustedSender: () => true }));

/**
 * The main window and the sender of each request share this object, so requests come from the main
 * window's own main frame.
 */
const page = { mainFrame: {} };
const ask = (name: string, ...args: unknown[]) =>
  shell.handlers.get(name)?.({ sender: page, senderFrame: page.mainFrame }, ...args);

beforeEach(() => {
  shell.done = [];
  noteMainWindow({ webContents: page, isDestroyed: () => false } as unknown as BrowserWindow);
  registerWindowIPC();
});

test.each([
  ['an interview', setInterviewActive],
  ['a practice', setPracticeActive],
])('%s loses neither the application nor its microphone', async (_what, setActive) => {
  const onMac = vi.spyOn(process, 'platform', 'get').mockReturnValue('darwin');
  onTestFinished(() => onMac.mockRestore());
  registerPermissionIPC(async () => true);

  setActive(true);
  const replies = [await ask('app:relaunch'), await ask('permission:reset-microphone')];
  setActive(false);

  expect(replies).toEqual([
    { ok: false, reason: 'BUSY' },
    { ok: false, reason: 'interview-active' },
  ]);
  expect(await ask('app:relaunch')).toEqual({ ok: true });
  // One restart for two requests: the refused one has set nothing in motion.
  expect(shell.done).toEqual(['relaunch', 'quit']);
});

test.each(['file:open', 'file:save'])('the floating window never covers %s', async (name) => {
  noteFloatingWindow({
    isDestroyed: () => false,
    isAlwaysOnTop: () => true,
    setAlwaysOnTop: (onTop: boolean) => shell.done.push(onTop ? 'raised' : 'lowered'),
  } as unknown as BrowserWindow);

  // Saving needs the content to be a string, or it would not get as far as the dialog.
  await ask(name, { content: '' });

  // The window is raised again although the dialog was cancelled.
  expect(shell.done).toEqual(['lowered', 'dialog', 'raised']);
});
