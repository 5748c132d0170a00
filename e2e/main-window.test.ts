/*
 * Puts the main window through what users and systems do to it, and reads the outcome back. Most
 * steps are requests to `quorvel.shell`, which closes, moves or minimizes windows, plugs displays
 * and answers dialogs; `stateOf` then gives the window as the shell lists it. What a page may ask
 * of the core goes through `askCore` instead. The first test starts its own application because it
 * needs another platform and ends it; the others get theirs from the fixture.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect } from 'vitest';
import { askCore } from './ask-core';
import { test } from './fixture';
import { type Quorvel, startQuorvel } from './quorvel';

async function stateOf(quorvel: Quorvel) {
  const windows = await quorvel.shell.ask('listWindows');
  // The windows differ by the route in their address: the first one that is not at `#/floating`
  // counts as the main window.
  const main = windows.find(({ url }) => !url.includes('#/floating'));
  if (!main) throw new Error('There is no main window');
  return main;
}

test('outside macOS a closed main window waits behind the tray, for as long as the user wants that', async () => {
  const quorvel = await startQuorvel({ platform: 'win32' });
  const page = await quorvel.mainWindow();
  const { id } = await stateOf(quorvel);
  // Without this wait, the `visible: false` below could also come from a window that had not been
  // shown yet.
  await quorvel.until('its window', async () => (await stateOf(quorvel)).visible);

  await quorvel.shell.ask('closeWindow', id);
  // The same id before and after shows that the window was hidden and kept, not closed and made
  // anew.
  expect(await stateOf(quorvel)).toMatchObject({ id, visible: false });
  await quorvel.shell.ask('clickTray');
  expect(await stateOf(quorvel)).toMatchObject({ id, visible: true, focused: true });

  // With the preference off, the same close ends the whole application, with exit code 0.
  await askCore(page, 'prefs:update', { app: { keepInTray: false } });
  await quorvel.shell.ask('closeWindow', id);
  expect(await quorvel.shell.exited).toBe(0);
});

describe('the open main window', () => {
  test('has the colour of the theme before and after the system turns dark', async ({
    quorvel,
  }) => {
    expect(await stateOf(quorvel)).toMatchObject({ backgroundColor: '#F2F5FC' });
    await quorvel.shell.ask('setSystemDark', true);
    expect(await stateOf(quorvel)).toMatchObject({ backgroundColor: '#222746' });
  });

  test('comes back when its display goes away', async ({ quorvel }) => {
    const { id } = await stateOf(quorvel);
    // The second display begins at x 1920, where a window at x 2000 lies on it. Once it is
    // unplugged, x has to be 720, and y stays at 50.
    await quorvel.shell.ask('plugDisplay', { id: 2, x: 1920, y: 0, width: 1600, height: 900 });
    await quorvel.shell.ask('moveWindow', id, { x: 2000, y: 50 });
    await quorvel.shell.ask('unplugDisplay', 2);
    expect(await stateOf(quorvel)).toMatchObject({ bounds: { x: 720, y: 50 } });
  });

  test('comes back when its display has gone away while it was minimized', async ({ quorvel }) => {
    const { id } = await stateOf(quorvel);
    await quorvel.shell.ask('plugDisplay', { id: 2, x: 1920, y: 0, width: 1600, height: 900 });
    await quorvel.shell.ask('moveWindow', id, { x: 2000, y: 50 });
    await quorvel.shell.ask('minimizeWindow', id);
    await quorvel.shell.ask('unplugDisplay', 2);
    // The place is looked at only after the tray has brought the window back from being minimized.
    await quorvel.shell.ask('clickTray');
    expect(await stateOf(quorvel)).toMatchObject({ bounds: { x: 720, y: 50 } });
  });

  test('goes where the floating window leads it, which is to few places', async ({
    quorvel,
    loginPage: page,
  }) => {
    // The page writes each route it is sent to into its title, where the test can read it from
    // outside.
    await page.evaluate(() => {
      window.appBridge.on('app:navigate', (path) => {
        document.title = path;
      });
    });
    await quorvel.shell.ask('pressShortcut', 'Control+Alt+H');
    const floating = await quorvel.floatingWindow();

    // Two things decide: who asks and for which route. The main page is refused even `/login`, and
    // the floating window is refused `/history`.
    expect(await askCore(page, 'app:open-route', '/login')).toEqual({ ok: false });
    expect(await askCore(floating, 'app:open-route', '/history')).toEqual({ ok: false });
    expect(await askCore(floating, 'app:open-route', '/login')).toEqual({ ok: true });
    await quorvel.until('the login page', async () => (await page.title()) === '/login');
  });

  test('opens no other window: links lead to the browser, and anything else nowhere', async ({
    quorvel,
    loginPage: page,
  }) => {
    // The address that must go nowhere is opened first. Had it been let through, it would be
    // expected in the list along with the link that the test waits for.
    await page.evaluate(() => {
      window.open('ms-settings:privacy');
      window.open('https://quorvel.example/help');
    });
    const opened = await quorvel.until('the link', async () => {
      const links = await quorvel.shell.ask('listOpened');
      return links.length > 0 && links;
    });
    expect(opened).toEqual(['https://quorvel.example/help']);
  });

  test('gets the file that the user picks, unless it is too large', async ({
    quorvel,
    loginPage: page,
  }) => {
    const file = join(quorvel.userData, '简历.pdf');
    // The answer is laid ready before the page asks for a file, so each request that opens a
    // dialog needs its own.
    const pick = () => quorvel.shell.ask('answerDialog', [file]);

    writeFileSync(file, 'resume');
    await pick();
    expect(await askCore(page, 'file:open')).toEqual({
      fileName: '简历.pdf',
      filePath: file,
      fileSize: 6,
      fileBase64: 'cmVzdW1l',
    });

    // One byte more than 10 MB, which is 10,485,761 bytes. The page gets an error in place of the
    // file's contents.
    writeFileSync(file, Buffer.alloc(10 * 1024 * 1024 + 1));
    await pick();
    expect(await askCore(page, 'file:open')).toEqual({ error: '文件大小超过 10MB 限制' });
    // A cancelled dialog is no error: the page gets undefined.
    await quorvel.shell.ask('answerDialog', 'cancel');
    expect(await askCore(page, 'file:open')).toBeUndefined();

    await pick();
    // The picked path decides where the content goes, not `defaultPath`, and what the file held
    // before is replaced.
    await askCore(page, 'file:save', { defaultPath: 'data.json', content: '{"好": 1}' });
    expect(readFileSync(file, 'utf8')).toBe('{"好": 1}');
  });
});
