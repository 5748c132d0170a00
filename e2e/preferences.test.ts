import { expect, test } from 'vitest';
import { askCore } from './ask-core';
import { startQuorvel } from './quorvel';

test('a preference holds at once, and after a restart', async () => {
  const first = await startQuorvel();
  const page = await first.mainWindow();
  await askCore(page, 'prefs:update', {
    appearance: { appTheme: 'dark' },
    app: { contentProtection: false, mainAlwaysOnTop: true },
  });
  const chosen = { backgroundColor: '#222746', contentProtection: false, alwaysOnTop: 'floating' };
  expect(await first.shell.ask('listWindows')).toMatchObject([chosen]);
  // Right after the change, and so before the file is written in its own time.
  expect(await first.quit()).toBe(0);

  const second = await startQuorvel({ userData: first.userData });
  await second.mainWindow();
  expect(await second.shell.ask('listWindows')).toMatchObject([chosen]);
});
