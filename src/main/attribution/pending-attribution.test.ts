import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import {
  captureFromDeepLink,
  captureFromExeFolder,
  captureFromInstallSource,
  clearPendingAttribution,
  pendingAttributionForLogin,
} from './pending-attribution';

const DAY_MS = 24 * 60 * 60 * 1000;
const LINK = 'quorvel://attr?c=from-link&s=ai';

/** An installation in a folder that names a source, with an installer's note beside the program. */
function install({ program = 'Quorvel.exe', note = '--c-from-note--s-bing\n' } = {}) {
  const root = mkdtempSync(join(tmpdir(), 'attribution-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  const folder = join(root, 'Quorvel--c-from-folder--s-zhihu');
  const notePath = join(folder, 'install-source.txt');
  mkdirSync(folder);
  writeFileSync(notePath, note);
  const execPath = join(folder, program);
  let nowMs = Date.UTC(2026, 0, 5);
  const env = {
    isPackaged: true,
    execPath,
    userDataDir: join(root, 'user data'),
    now: () => nowMs,
    log: () => {},
  };
  return {
    openLink: () => captureFromDeepLink(env, LINK),
    readNote: () => captureFromInstallSource(env, execPath),
    readFolder: () => captureFromExeFolder(env, execPath),
    hasNote: () => existsSync(notePath),
    login: () => pendingAttributionForLogin(env),
    loggedIn: () => clearPendingAttribution(env),
    wait: (ms: number) => {
      nowMs += ms;
    },
  };
}

test('the first source wins until a login has taken it', () => {
  const app = install();
  expect([app.readNote(), app.openLink(), app.readFolder()]).toEqual([true, false, false]);
  expect(app.login()).toEqual({ source: 'from-note', medium: 'bing', campaign: 'dl-installer' });

  app.loggedIn();
  expect(app.login()).toBeUndefined();
  expect(app.readFolder()).toBe(true);
  expect(app.login()).toEqual({ source: 'from-folder', medium: 'zhihu', campaign: 'dl-folder' });
});

test('after a week a source is forgotten and makes room for another', () => {
  const app = install();
  app.openLink();
  app.wait(7 * DAY_MS + 1);
  expect(app.login()).toBeUndefined();
  expect(app.readFolder()).toBe(true);
});

test('the note of the installer is read once, whatever it says', () => {
  const app = install({ note: 'something else' });
  expect([app.readNote(), app.hasNote()]).toEqual([false, false]);
});

test('a copy under another name takes no part and touches nothing', () => {
  const copy = install({ program: 'Quorvel Beta.exe' });
  expect([copy.openLink(), copy.readNote(), copy.readFolder()]).toEqual([false, false, false]);
  expect([copy.hasNote(), copy.login()]).toEqual([true, undefined]);
});
