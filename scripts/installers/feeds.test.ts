/*
 * Feeds what the two writers produce to the code that reads it, so a change on one side that the
 * other can't follow fails here. The macOS feed goes through the update client's own parser and
 * through readMacFeed, the Windows one through the manifest parser. A last test holds the release
 * notes to the version in package.json.
 */
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { parseUpdateInfo, resolveFiles } from 'electron-updater/out/providers/Provider.js';
import { expect, test } from 'vitest';
import { readMacFeed } from '#shared/updates/mac-feed';
import { listedChanges, parseReleaseNotes } from '#shared/updates/release-notes';
import { manualDownload, parseWinUpdateManifest } from '#shared/updates/win-manifest';
import { macFeed, windowsFeed } from './feeds';

const FEED = 'https://feed.quorvel.example/desktop/';
/**
 * A colon, a #, an empty line and an indented one would each break YAML that isn't a proper block.
 */
const NOTES = '## 本版更新内容\n- version: 冒号 # 和井号\n\n  - 缩进的一行';

/**
 * Each file holds its own name as its bytes, so sizes and digests follow from the name.
 */
const release = (...names: string[]) => ({
  version: '4.9.0',
  updateFeedUrl: FEED,
  releaseNotes: NOTES,
  releaseDate: '2030-01-31T08:00:00.000Z',
  artifacts: names.map((name) => ({ name, bytes: Buffer.from(name) })),
});

test('the update client and a development build both read the macOS feed', () => {
  const archives = ['Quorvel-4.9.0-mac-arm64.zip', 'Quorvel-4.9.0-mac-x64.zip'];
  const feed = macFeed(release(...archives));

  const read = parseUpdateInfo(feed, 'latest-mac.yml', new URL(FEED));

  // The YAML block ends in one line break, which this parser keeps and readMacFeed leaves out.
  expect(read).toMatchObject({
    version: '4.9.0',
    releaseNotes: `${NOTES}\n`,
    releaseDate: '2030-01-31T08:00:00.000Z',
  });
  expect(resolveFiles(read, new URL(FEED)).map(({ url, info }) => [url.href, info.sha512])).toEqual(
    archives.map((name) => [FEED + name, createHash('sha512').update(name).digest('base64')]),
  );
  expect(readMacFeed(feed)).toEqual({ version: '4.9.0', releaseNotes: NOTES });
});

test('the Windows manifest sends each kind of copy to its own file', () => {
  const feed = windowsFeed(release('win.zip', 'the setup.exe'));

  const manifest = parseWinUpdateManifest(JSON.parse(feed), FEED);

  expect(manifest).toMatchObject({ version: '4.9.0', releaseNotes: NOTES });
  // "the setup.exe" has 13 characters, hence its size, and its space has to arrive as %20.
  expect(
    [true, false].map((installed) => manifest && manualDownload(manifest, installed)),
  ).toMatchObject([
    { url: `${FEED}the%20setup.exe`, size: 13 },
    { url: `${FEED}win.zip`, size: 7 },
  ]);
});

// Raising the version without writing an entry fails here, since a missing entry lists no changes.
test('the present version has its notes', () => {
  const read = (path: string) => readFileSync(new URL(`../../${path}`, import.meta.url), 'utf8');
  const { version } = JSON.parse(read('package.json'));
  const entry = parseReleaseNotes(read('resources/release-notes.md')).get(version);
  expect(listedChanges(entry?.markdown ?? '')).not.toEqual([]);
});
