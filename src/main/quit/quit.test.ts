/*
 * Runs requestQuit with its real neighbours, while Electron and the translations are replaced. The
 * floating window's page has crashed, so the question falls to a system box. One test takes it
 * through a refusal, then through a yes with a second quit arriving while the box stands, and the
 * shared story shows the order of windows, box and quit.
 */
import type { BrowserWindow } from 'electron';
import { expect, test, vi } from 'vitest';
import { setInterviewActive } from '../activity/interview-state';
import { noteFloatingWindow, noteMainWindow } from '../bridge/open-windows';
import { requestQuit } from './quit';

/**
 * Hoisted, because the mock factories below run before the imports and need it by then.
 */
const machine = vi.hoisted(() => ({
  story: [] as string[],
  /** The button that the user presses in the system's next box. */
  pressed: 0,
  /** What happens while the box stands. */
  meanwhile: async () => {},
}));
vi.mock('#shared/text/i18n', () => ({ t: (key: string) => key }));
vi.mock('electron', () => ({
  app: { quit: () => machine.story.push('quit') },
  BrowserWindow: { getAllWindows: () => [] },
  dialog: {
    showMessageBox: async (
      owner: { title: string },
      { message, buttons }: { message: string; buttons: string[] },
    ) => {
      // Comes before the box is written down, so whatever happens meanwhile precedes the user's
      // press.
      await machine.meanwhile();
      machine.story.push(`${message} on ${owner.title}`, buttons[machine.pressed] ?? '');
      return { response: machine.pressed };
    },
  },
}));

test('when the floating window cannot ask, the system does, on the main window in front of it', async () => {
  const { story } = machine;
  noteFloatingWindow({
    isDestroyed: () => false,
    isAlwaysOnTop: () => true,
    setAlwaysOnTop: (on: boolean) => story.push(on ? 'floating on top' : 'floating below'),
    webContents: { isDestroyed: () => false, isCrashed: () => true },
  } as unknown as BrowserWindow);
  let minimized = true;
  noteMainWindow({
    title: 'main',
    isDestroyed: () => false,
    isMinimized: () => minimized,
    isVisible: () => !minimized,
    restore: () => {
      minimized = false;
    },
    show: () => {},
    focus: () => {},
  } as unknown as BrowserWindow);
  setInterviewActive(true);

  machine.pressed = 0;
  await requestQuit();
  // Empties the story as well, so the second round starts from nothing.
  expect(story.splice(0)).toEqual([
    'floating below',
    'system.tray.quitMessage on main',
    'system.tray.continue',
    'floating on top',
  ]);

  // Whoever quits again is shown the question that went out of sight.
  machine.meanwhile = async () => {
    minimized = true;
    // The inner quit is refused because one is under way, but it still restores the minimized main
    // window.
    expect([await requestQuit(), minimized]).toEqual([false, false]);
  };
  machine.pressed = 1;
  expect(await requestQuit()).toBe(true);
  // Skips the lowered floating window and the message. With no page left to end the interview, the
  // quit follows without a wait.
  expect(story.slice(2)).toEqual(['system.tray.endAndQuit', 'floating on top', 'quit']);
});
