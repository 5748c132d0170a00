import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { askCore } from './ask-core';
import { startQuorvel } from './quorvel';

const TOKEN = 'eyJhbGciOiJIUzI1NiJ9.eyJzdWIiOiI3In0.b7Qx-2f_9aZ';

test('a sealed secret opens again after a restart', async () => {
  const first = await startQuorvel();
  const sealed = await askCore(await first.mainWindow(), 'secret:seal', TOKEN);
  expect(sealed).toMatch(/^sealed:v1:/);
  expect(sealed).not.toContain(TOKEN);
  await first.quit();

  const second = await startQuorvel({ userData: first.userData });
  const page = await second.mainWindow();
  expect(await askCore(page, 'secret:open', sealed ?? '')).toBe(TOKEN);

  await second.shell.ask('setEncryptionAvailable', false);
  expect(await askCore(page, 'secret:seal', TOKEN)).toBeUndefined();
  await second.quit();
});

test('quitting copies the page storage, but no token that an older release left there', async () => {
  const quorvel = await startQuorvel();
  const page = await quorvel.mainWindow();
  await page.waitForLoadState();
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
