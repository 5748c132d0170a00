import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startQuorvel } from './quorvel';
import { functionsOfCore } from './time-limits';

const WAITS_FOR_THE_STORAGE = functionsOfCore('capture', '#cleanUp');
const TOKEN = 'eyJhbGciOiJIUzI1NiJ9.eyJzdWIiOiI3In0.b7Qx-2f_9aZ';

test('quitting copies the page storage, but no token that an older release left there', async () => {
  const quorvel = await startQuorvel();
  const page = await quorvel.mainWindow();
  // A busy machine may keep the page from answering for longer than a quit waits.
  await quorvel.shell.ask('stretchTimeLimits', WAITS_FOR_THE_STORAGE);
  // Until then the page could still take the record below for its own session.
  await page.getByPlaceholder('请输入手机号').waitFor();
  await page.evaluate((token) => {
    const state = { token, refreshToken: token, user: { id: 'u1' }, isLoggedIn: true };
    localStorage.setItem('quorvel-auth', JSON.stringify({ state, version: 0 }));
    localStorage.setItem('quorvel:draft', '还没写完的回答');
  }, TOKEN);
  expect(await quorvel.quit()).toBe(0);

  const copy = readFileSync(join(quorvel.userData, 'renderer-storage-backup.json'), 'utf8');
  const { entries, origin } = JSON.parse(copy);
  expect(origin).toBe('file://');
  expect(entries['quorvel:draft']).toBe('还没写完的回答');
  expect(JSON.parse(entries['quorvel-auth']).state).toEqual({
    token: null,
    refreshToken: null,
    user: { id: 'u1' },
    isLoggedIn: true,
  });
  expect(copy + quorvel.log).not.toContain(TOKEN);
});
