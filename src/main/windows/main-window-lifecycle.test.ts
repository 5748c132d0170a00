/*
 * Follows the main window's lifecycle module through the tray notice, hiding on macOS and quitting
 * during an interview. Mocked electron calls and fake windows write what happens into
 * machine.story, so the tests can check the order of events as well as the events. Each test loads
 * the module anew and has a user data folder of its own.
 */
import { EventEmitter } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BrowserWindow } from 'electron';
import { beforeEach, expect, test, vi } from 'vitest';

/**
 * Hoisted because the mock factories below run before the rest of this file and need it.
 */
const machine = vi.hoisted(() => ({
  userData: '',
  story: [] as string[],
  /** The button that the user presses in the system's next box. */
  pressed: 0,
}));
// The catalogues are large, and every run of the application below would load them again.
vi.mock('#shared/text/i18n', () => ({ t: (key: string) => key }));
vi.mock('electron', () => ({
  app: { getPath: () => machine.userData, quit: () => machine.story.push('quit') },
  BrowserWindow: { getAllWindows: () => [] },
  dialog: {
    // Reads the owner's title, so a box opened without a window would fail the test.
    showMessageBox: async (
      owner: { title: string },
      { message, buttons }: { message: string; buttons: string[] },
    ) => {
      machine.story.push(`${message} on ${owner.title}`, buttons[machine.pressed] ?? '');
      return { response: machine.pressed };
    },
  },
}));

/** The module as a new run of the application has it. */
async function startAgain() {
  // Drops what the module remembers, such as that the notice was tried. The user data folder
  // stays, so a marker file outlives the "run".
  vi.resetModules();
  return import('./main-window-lifecycle');
}

beforeEach(() => {
  // Emptied in place, since the mocks and the tests hold this same array.
  machine.story.length = 0;
  machine.userData = mkdtempSync(join(tmpdir(), 'lifecycle-'));
  return () => rmSync(machine.userData, { recursive: true });
});

test('the notice about the tray shows once ever, and is tried once a run until it does', async () => {
  const tried: string[] = [];
  const closeWindow = async (
    run: string,
    shows: boolean,
    platform = 'win32' as NodeJS.Platform,
  ) => {
    const { maybeShowCloseToTrayNotice } = await startAgain();
    const balloon = () => {
      tried.push(run);
      return shows;
    };
    // Called twice, to show that a run makes one attempt even when the balloon did not appear.
    maybeShowCloseToTrayNotice(balloon, platform);
    maybeShowCloseToTrayNotice(balloon, platform);
  };
  // On a Mac no attempt is made and nothing is noted. The failed balloon leaves no marker, so the
  // next run tries again; that one shows and writes the marker, which keeps the last run silent.
  await closeWindow('on a Mac', true, 'darwin');
  await closeWindow('while balloons are off', false);
  await closeWindow('next run', true);
  await closeWindow('last run', true);
  expect(tried).toEqual(['while balloons are off', 'next run']);
});

test('on macOS a window leaves full screen before it hides', async () => {
  const { hideMainWindow } = await startAgain();
  const { story } = machine;
  const window = Object.assign(new EventEmitter(), {
    isDestroyed: () => false,
    isFullScreen: () => true,
    setFullScreen: () => story.push('leaving full screen'),
    hide: () => story.push('hidden'),
  });
  hideMainWindow(window as unknown as BrowserWindow, 'darwin');
  // Hiding has to wait for the event, which a real window sends once it has left its space.
  expect(story).toEqual(['leaving full screen']);
  window.emit('leave-full-screen');
  expect(story).toEqual(['leaving full screen', 'hidden']);
});

test('when the floating window cannot ask, the system does, on the main window in front of it', async () => {
  const { requestQuit } = await startAgain();
  // Imported after startAgain, so that these are the very instances the fresh lifecycle module
  // uses. A static import would set the state of other copies.
  const { setInterviewActive } = await import('../activity/interview-state');
  const { noteFloatingWindow, noteMainWindow } = await import('../bridge/open-windows');
  const { story } = machine;
  // A crashed page can't show the question, which leaves it to the system's box.
  noteFloatingWindow({
    isDestroyed: () => false,
    isAlwaysOnTop: () => true,
    setAlwaysOnTop: (on: boolean) => story.push(on ? 'floating on top' : 'floating below'),
    webContents: { isDestroyed: () => false, isCrashed: () => true },
  } as unknown as BrowserWindow);
  // Starts minimized and counts as visible only after restore(), so the box can belong to it only
  // if it was brought forward first.
  let minimized = true;
  noteMainWindow({
    title: 'main',
    isDestroyed: () => false,
    isMinimized: () => minimized,
    isVisible: () => !minimized,
    restore: () => {
      minimized = false;
    },
    focus: () => {},
  } as unknown as BrowserWindow);
  setInterviewActive(true);

  // Button 0 goes on with the interview: the floating window returns to the top and no "quit"
  // follows. splice(0) also empties the story for the second round.
  machine.pressed = 0;
  await requestQuit();
  expect(story.splice(0)).toEqual([
    'floating below',
    'system.tray.quitMessage on main',
    'system.tray.continue',
    'floating on top',
  ]);

  machine.pressed = 1;
  await requestQuit();
  // The first two entries, lowering the window and the message, are the same as before. Button 1
  // ends in "quit", after the floating window is back on top.
  expect(story.slice(2)).toEqual(['system.tray.endAndQuit', 'floating on top', 'quit']);
});
