/*
 * Checks which addresses count as the application's own page, with the install folder and the
 * packaged flag set by each case. An installed build compares the decoded file path with its entry
 * page, while development compares the origin.
 */
import { expect, test, vi } from 'vitest';
import { DEV_ORIGIN } from '#shared/deployment-settings';
import { isAppPageUrl } from './app-page';

/**
 * Shared and mutable, because the code under test asks `app` anew on each call.
 */
const app = vi.hoisted(() => ({ isPackaged: true, getAppPath: (): string => '' }));
vi.mock('electron', () => ({ app }));

const MAC = '/Applications/栖答.app/Contents/Resources/app';
const WINDOWS = 'c:\\Program Files\\Quorvel';
const SHARE = '\\\\Office\\tools\\Quorvel';

// Both sides are brought to one form first: `/C:/Program%20Files/…` and `c:\Program Files\…` both
// begin `C:/Program Files/`. A host becomes part of the path, so `evil-host` never equals a local
// folder, and the broken escape `%E0%A4%A` can't be decoded and gives false.
test.each([
  [MAC, `file://${encodeURI(MAC)}/dist/renderer/index.html#/login`, true],
  [MAC, 'file:///Users/me/Downloads/dist/renderer/index.html', false],
  [MAC, `file:///Volumes/stick${MAC}/dist/renderer/index.html`, false],
  [MAC, `file://evil-host${MAC}/dist/renderer/index.html`, false],
  [MAC, `file:///${MAC}/dist/renderer/index.html`, false],
  [MAC, `https://quorvel.example${MAC}/dist/renderer/index.html`, false],
  [WINDOWS, 'file:///C:/Program%20Files/Quorvel/dist/renderer/index.html', true],
  [WINDOWS, 'file:///C:\\Program Files\\Quorvel\\dist\\renderer\\index.html', true],
  [WINDOWS, 'file:///D:/Program%20Files/Quorvel/dist/renderer/index.html', false],
  [WINDOWS, 'file:///%5C%5Cevil-host/share/dist/renderer/index.html', false],
  [WINDOWS, 'file:///C:/%E0%A4%A/dist/renderer/index.html', false],
  [WINDOWS, `${DEV_ORIGIN}/`, false],
  [SHARE, 'file://office/tools/Quorvel/dist/renderer/index.html#/login', true],
  [SHARE, 'file://evil-host/tools/Quorvel/dist/renderer/index.html', false],
  [SHARE, 'file:///tools/Quorvel/dist/renderer/index.html', false],
  [WINDOWS, undefined, false],
])('installed in %s, %s is our page: %s', (folder, address, ours) => {
  app.isPackaged = true;
  app.getAppPath = () => folder;
  expect(isAppPageUrl(address)).toBe(ours);
});

// The origin must end the address or be followed by a slash. A bare prefix test would accept the
// third and fourth addresses.
test.each([
  [DEV_ORIGIN, true],
  [`${DEV_ORIGIN}/#/floating?bg=window`, true],
  [`${DEV_ORIGIN}0/`, false],
  [`${DEV_ORIGIN}.evil.example/`, false],
  ['file:///app/dist/renderer/index.html', false],
])('in development, %s is our page: %s', (address, ours) => {
  app.isPackaged = false;
  expect(isAppPageUrl(address)).toBe(ours);
});
