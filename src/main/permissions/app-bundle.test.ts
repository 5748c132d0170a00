/*
 * Checks which location of the application the user is shown or can copy, whether a second copy is
 * found, and which bundle id is read. The path functions work on strings alone, so made-up macOS
 * and Windows paths do for them. The other two read the disk, so their tests build small bundles
 * in a temporary folder.
 */
import { mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { appLocationForUser, detectStaleCopy, displayAppLocation, ownBundleId } from './app-bundle';

const inBundle = (bundle: string) => `${bundle}/Contents/MacOS/Quorvel`;

// The home folder must match as a whole folder: "/Users/zhang/" loses its slash, and
// "/Users/zhangsan" is not inside "/Users/zhang". A mounted volume's name is left out, and a
// translocated copy or a path without ".app" gives nothing to show.
test.each([
  ['/Applications/Quorvel.app', '/Applications/Quorvel.app'],
  ['/Users/zhang/Applications/Quorvel.app', '~/Applications/Quorvel.app'],
  ['/Users/zhangsan/Quorvel.app', '/Users/zhangsan/Quorvel.app'],
  ['/Volumes/Quorvel 4.2/Quorvel.app', '/Volumes/…/Quorvel.app'],
  ['/private/var/folders/x1/T/AppTranslocation/77/d/Quorvel.app', undefined],
  ['/Users/zhang/quorvel/dist', undefined],
])('an application at %s is shown at %s', (bundle, shown) => {
  const at = { platform: 'darwin', exePath: inBundle(bundle), homeFolder: '/Users/zhang/' };
  expect(displayAppLocation(at)).toBe(shown);
});

test('the clipboard gets the whole path, also of a copy that macOS put aside', () => {
  const homeFolder = '/home';
  const bundle = '/private/var/folders/x1/T/AppTranslocation/77/d/Quorvel.app';
  const windowsExe = 'C:\\Programs\\Quorvel\\Quorvel.exe';
  expect(
    [
      { platform: 'darwin', exePath: inBundle(bundle) },
      { platform: 'win32', exePath: windowsExe },
      { platform: 'linux', exePath: '/opt/quorvel/quorvel' },
    ].map((at) => appLocationForUser({ ...at, homeFolder })),
  ).toEqual([bundle, 'C:\\Programs\\Quorvel', undefined]);
});

/** A bundle of macOS can't lie on a disk whose paths begin with a drive. */
const testOnDisk = test.skipIf(process.platform === 'win32');
let disk: string;
beforeEach(() => {
  disk = realpathSync(mkdtempSync(join(tmpdir(), 'quorvel-bundle-')));
});
afterEach(() => rmSync(disk, { recursive: true }));

/**
 * Makes only what the code under test looks at: the ".app" folder and its Info.plist. There is no
 * executable in it.
 */
function install(folder: string, info = ''): string {
  const bundle = join(disk, folder, 'Quorvel.app');
  mkdirSync(join(bundle, 'Contents'), { recursive: true });
  writeFileSync(join(bundle, 'Contents/Info.plist'), info);
  return bundle;
}

/**
 * Both Applications folders lie below `disk`, so copies installed on the computer that runs the
 * test don't count.
 */
const hasStaleCopy = (running: string) =>
  detectStaleCopy(
    { platform: 'darwin', exePath: inBundle(running), homeFolder: join(disk, 'home') },
    join(disk, 'Applications'),
  );

testOnDisk(
  'another copy in an Applications folder is found; a link to this one is none',
  async () => {
    const running = install('home/Applications');
    // The system folder doesn't exist yet and is passed over, and the copy in the home folder is
    // the running one.
    expect(await hasStaleCopy(running)).toBe(false);

    mkdirSync(join(disk, 'Applications'));
    symlinkSync(running, join(disk, 'Applications/Quorvel.app'));
    // The link resolves to the running bundle, so comparing real paths finds no second copy.
    expect(await hasStaleCopy(running)).toBe(false);

    rmSync(join(disk, 'Applications/Quorvel.app'));
    install('Applications');
    expect(await hasStaleCopy(running)).toBe(true);
    // A running bundle that can't be resolved gives `null`, for "can't tell", and not `false`.
    expect(await hasStaleCopy(join(disk, 'gone/Quorvel.app'))).toBeNull();
  },
);

// Spaces around the id are trimmed, but one forbidden character, here the semicolon, rejects the
// whole id. Without the right key there is no id either.
testOnDisk.each([
  ['<key>CFBundleIdentifier</key>\n\t<string> com.quorvel.app </string>', 'com.quorvel.app'],
  ['<key>CFBundleIdentifier</key><string>com.quorvel; rm</string>', undefined],
  ['<key>CFBundleName</key><string>Quorvel</string>', undefined],
])('the bundle id in %j is %s', async (info, id) => {
  expect(await ownBundleId(inBundle(install('Applications', info)))).toBe(id);
});
