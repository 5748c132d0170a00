/*
 * Changes preferences through the main window's page and looks for the result in what that page is
 * told, in the shell's list of windows, and in the same list of a second run on the first one's
 * user-data folder.
 */
import { expect, test } from 'vitest';
import { askCore } from './ask-core';
import { startQuorvel } from './quorvel';

test('a preference holds at once, and after a restart', async () => {
  const first = await startQuorvel();
  const page = await first.mainWindow();
  const before = { backgroundColor: '#F2F5FC', contentProtection: true, alwaysOnTop: false };
  expect(await first.shell.ask('listWindows')).toMatchObject([before]);

  const change = {
    appearance: { appTheme: 'dark' },
    app: { contentProtection: false, mainAlwaysOnTop: true },
  } as const;
  // Not awaited yet: the listener has to be there before the change is asked for, or the patch
  // could pass unheard.
  const told = page.evaluate(
    () => new Promise((resolve) => window.appBridge.on('prefs:patch', resolve)),
  );
  await askCore(page, 'prefs:update', change);
  expect(await told).toEqual(change);
  const chosen = { backgroundColor: '#222746', contentProtection: false, alwaysOnTop: 'floating' };
  expect(await first.shell.ask('listWindows')).toMatchObject([chosen]);
  // Right after the change, and so before the file is written in its own time.
  expect(await first.quit()).toBe(0);

  const second = await startQuorvel({ userData: first.userData });
  await second.mainWindow();
  expect(await second.shell.ask('listWindows')).toMatchObject([chosen]);
});
