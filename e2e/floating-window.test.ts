/*
 * Checks the floating window from outside its page: how it is opened by a shortcut, where it
 * stands and what happens when a display or the shortcut is lost. The first test quits and starts
 * again, so it has applications of its own; the others share one through the fixture. The window's
 * state is read from the shell's list of windows.
 */
import { describe, expect } from 'vitest';
import { askCore } from './ask-core';
import { test } from './fixture';
import { type Quorvel, startQuorvel } from './quorvel';

const TOGGLE = 'Control+Alt+H';

/**
 * Undefined as long as no floating window exists; a hidden one is still listed, with `visible`
 * false.
 */
async function floatingState({ shell }: Quorvel) {
  const windows = await shell.ask('listWindows');
  return windows.find(({ url }) => url.includes('#/floating'));
}

async function openFloating(quorvel: Quorvel): Promise<number> {
  // The main window has to be up before the shortcut is pressed.
  await quorvel.mainWindow();
  await quorvel.shell.ask('pressShortcut', TOGGLE);
  const page = await quorvel.floatingWindow();
  await page.getByText('没有进行中的面试').waitFor();
  return (await floatingState(quorvel))?.id ?? 0;
}

test('a shortcut shows and hides the floating window, which opens again where it was left', async () => {
  const first = await startQuorvel({ platform: 'win32' });
  const id = await openFloating(first);
  expect(await floatingState(first)).toMatchObject({
    bounds: { x: 1180, y: 40, width: 720, height: 560 },
    alwaysOnTop: 'screen-saver',
    overFullScreen: true,
    inCaptures: false,
    // The floating window is dark by itself, whatever the application's theme.
    backgroundColor: '#222746',
    skipTaskbar: true,
  });

  await first.shell.ask('moveWindow', id, { x: 300, y: 200, width: 800 });
  await first.shell.ask('pressShortcut', TOGGLE);
  await first.until('it hidden', async () => (await floatingState(first))?.visible === false);
  await first.quit();

  // The same user data is what carries the place over to the second start. Height was never
  // changed and stays 560.
  const { userData } = first;
  const second = await startQuorvel({ userData, platform: 'win32' });
  await openFloating(second);
  expect(await floatingState(second)).toMatchObject({
    visible: true,
    bounds: { x: 300, y: 200, width: 800, height: 560 },
  });
});

describe('the floating window', () => {
  test('comes back when its display is unplugged', async ({ quorvel }) => {
    const id = await openFloating(quorvel);
    await quorvel.shell.ask('plugDisplay', { id: 2, x: 1920, y: 0, width: 1600, height: 900 });
    await quorvel.shell.ask('moveWindow', id, { x: 2500, y: 100 });
    await quorvel.shell.ask('unplugDisplay', 2);
    // The window was on the second display; it returns with its height on screen kept and its
    // right side at the first one's edge, as 1920 less 720 is 1200.
    expect(await floatingState(quorvel)).toMatchObject({ bounds: { x: 1200, y: 100 } });
  });

  test('has a shortcut; one that another program holds is named to the page that asks', async ({
    quorvel,
  }) => {
    const page = await quorvel.mainWindow();
    expect(await askCore(page, 'screenshot:shortcut-conflict')).toBeUndefined();

    // Taken before the preference changes, so registering it fails.
    await quorvel.shell.ask('takeShortcut', 'Control+Alt+J');
    const change = { shortcuts: { toggleFloating: 'Control+Alt+J' } };
    expect(await askCore(page, 'prefs:update', change)).toMatchObject({
      warnings: { failedShortcuts: ['toggleFloating'] },
    });
    expect(await askCore(page, 'screenshot:shortcut-conflict')).toMatchObject({
      actions: ['toggleFloating'],
    });
  });
});
