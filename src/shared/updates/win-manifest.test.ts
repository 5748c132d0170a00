/*
 * Checks which Windows update manifests are accepted for a given feed, what remains of one with
 * faulty members, and how an installed copy is told from an unpacked one.
 */
import { expect, test } from 'vitest';
import { isNsisInstall, parseWinUpdateManifest } from './win-manifest';

const FEED = 'https://feed.quorvel.example/desktop';
const ARCHIVE = 'https://feed.quorvel.example/Quorvel.zip';

// Under com.cn three labels must agree, otherwise every name there would pass. IP addresses must
// be equal, since the last two numbers alone would match here. A feed host of one label admits any
// host, though https is still required.
test.each([
  [FEED, 'https://CDN.quorvel.example/a.zip', true],
  [FEED, 'https://quorvel.example/a.zip', true],
  [FEED, 'https://notquorvel.example/a.zip', false],
  [FEED, 'http://feed.quorvel.example/a.zip', false],
  [FEED, 'https://me@feed.quorvel.example/a.zip', false],
  [FEED, 'a.zip', false],
  ['https://feed.quorvel.com.cn', 'https://cdn.quorvel.com.cn/a.zip', true],
  ['https://feed.quorvel.com.cn', 'https://stranger.com.cn/a.zip', false],
  ['https://quorvel.co.uk', 'https://stranger.co.uk/a.zip', false],
  ['https://feed.quorvel.cn', 'https://cdn.quorvel.cn/a.zip', true],
  ['https://10.0.0.1', 'https://203.0.0.1/a.zip', false],
  ['http://localhost:3000', 'https://anywhere.example/a.zip', true],
])('under the feed %s, is %s opened? %s', (feed, downloadUrl, trusted) => {
  expect(parseWinUpdateManifest({ version: '4.9.0', downloadUrl }, feed) !== null).toBe(trusted);
});

test.each([[null], [[]], [{ version: ' ', downloadUrl: ARCHIVE }], [{ version: '4.9.0' }]])(
  '%j is no manifest',
  (raw) => expect(parseWinUpdateManifest(raw, FEED)).toBeNull(),
);

test('members that are wrong are left out, and the rest stands', () => {
  // A size must be above 0. The installer goes as a whole because its host is foreign, although
  // its size is valid.
  const raw = {
    version: ' 4.9.0 ',
    downloadUrl: ` ${ARCHIVE}`,
    sha256: 'AB'.repeat(32),
    size: 0,
    installer: { url: 'https://stranger.example/setup.exe', size: 5 },
    downloadPageUrl: 'javascript:alert(1)',
    releaseNotes: ' ',
  };
  // toEqual treats a member that is undefined like one that is absent.
  expect(parseWinUpdateManifest(raw, FEED)).toEqual({
    version: '4.9.0',
    downloadUrl: ARCHIVE,
    sha256: 'ab'.repeat(32),
  });
});

test.each([
  ['C:\\Apps\\Quorvel.exe', true],
  ['C:\\Apps\\Quorvel.EXE', true],
  ['D:\\Unpacked\\Quorvel.exe', false],
  ['Quorvel.exe', false],
])('is %s installed? %s', (exePath, installed) => {
  // The bare file name has an uninstaller listed too, yet fails: without a folder in the path
  // nothing is looked up.
  const files = ['C:\\Apps\\Uninstall Quorvel.exe', 'Uninstall Quorvel.exe'];
  expect(isNsisInstall(exePath, (path) => files.includes(path))).toBe(installed);
});
