import type { Page } from 'playwright-core';
import { beforeAll, describe, expect, test } from 'vitest';
import { askCore } from './ask-core';
import { launchQuorvel, type Quorvel } from './quorvel';

const TOKEN = 'eyJhbGciOiJIUzI1NiJ9.eyJzdWIiOiI3In0.b7Qx-2f_9aZ';

const CHOSEN = { backgroundColor: '#222746', inCaptures: true, alwaysOnTop: 'floating' };

let quorvel: Quorvel;
let page: Page;
let sealed: string | undefined;

beforeAll(async () => {
  quorvel = await launchQuorvel({ platform: 'win32' });
  page = await quorvel.mainWindow();
  const run = quorvel;
  return () => run.stop();
});

test('a sealed secret cannot be read', async () => {
  sealed = await askCore(page, 'secret:seal', TOKEN);
  expect(sealed).toMatch(/^sealed:v1:/);
  expect(sealed).not.toContain(TOKEN);
});

test('a preference holds at once', async () => {
  const before = { backgroundColor: '#F2F5FC', inCaptures: false, alwaysOnTop: false };
  expect(await quorvel.shell.ask('listWindows')).toMatchObject([before]);

  const change = {
    appearance: { appTheme: 'dark' },
    app: { contentProtection: false, mainAlwaysOnTop: true },
  } as const;
  const told = page.evaluate(
    () => new Promise((resolve) => window.appBridge.on('prefs:patch', resolve)),
  );
  await askCore(page, 'prefs:update', change);
  expect(await told).toEqual(change);
  expect(await quorvel.shell.ask('listWindows')).toMatchObject([CHOSEN]);
});

describe('after a restart', () => {
  beforeAll(async () => {
    // Right after the last change, and so before the file is written in its own time.
    expect(await quorvel.quit()).toBe(0);
    quorvel = await launchQuorvel({ userData: quorvel.userData, platform: 'win32' });
    page = await quorvel.mainWindow();
    const run = quorvel;
    return () => run.stop();
  });

  test('the preference still holds', async () => {
    expect(await quorvel.shell.ask('listWindows')).toMatchObject([CHOSEN]);
  });

  test('the secret opens again, and none is sealed once the system has stopped to encrypt', async () => {
    expect(await askCore(page, 'secret:open', sealed ?? '')).toBe(TOKEN);
    await quorvel.shell.ask('setEncryptionAvailable', false);
    expect(await askCore(page, 'secret:seal', TOKEN)).toBeUndefined();
  });
});
