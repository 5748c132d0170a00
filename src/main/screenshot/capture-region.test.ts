import { mkdtempSync, readdirSync, readFileSync, rmSync, utimesSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { t } from '#shared/text/i18n';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { isPrivate } from '../files/testing/is-private';
import { captureRegion } from './capture-region';
import { PictureFolder } from './picture-folder';

const system = vi.hoisted(() => ({ sources: [] as unknown[], isBlocked: false }));

vi.mock('electron', () => {
  const size = { width: 1440, height: 900 };
  const displays = [1, 2].map((id) => ({
    id,
    size,
    scaleFactor: 2,
    workArea: { x: id * 1440, y: 0, ...size },
  }));
  return {
    screen: { getAllDisplays: () => displays, getPrimaryDisplay: () => displays[0] },
    desktopCapturer: { getSources: async () => system.sources },
  };
});
vi.mock('../permissions/permissions', () => ({
  checkPermission: () => ({ status: 'unknown', shouldBlock: system.isBlocked }),
}));

/** A picture whose JPEG tells what was done to it. */
const picture = (story: string, width: number, height: number) => ({
  isEmpty: () => width === 0,
  getSize: () => ({ width, height }),
  crop: (area: { x: number; y: number; width: number; height: number }) =>
    picture(`${story} cut ${Object.values(area)}`, area.width, area.height),
  resize: (to: { width: number }) => picture(`${story} to ${to.width}`, to.width, height),
  toJPEG: (quality: number) => Buffer.from(`${story} at ${quality}`),
});

const source = (displayId: number, width = 2880, height = 1800) => ({
  id: `screen:${displayId}`,
  display_id: String(displayId),
  thumbnail: picture(`display ${displayId}`, width, height),
});

let root: string;
let clock: FakeClock;
const folder = () => new PictureFolder(join(root, 'screenshots'), clock);

beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'pictures-'));
  clock = new FakeClock();
  Object.assign(system, { sources: [source(1), source(2)], isBlocked: false });
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
});
afterEach(() => rmSync(root, { recursive: true }));

const capture = (displayId: number, width = 100, platform: NodeJS.Platform = 'darwin') =>
  captureRegion({ x: 10, y: 20, width, height: 50, displayId }, folder(), platform);

test.each([
  [2, 100, 'display 2 cut 20,40,200,100', ''],
  [2, 600, 'display 2 cut 20,40,1200,100', ' to 1024'],
  [9, 100, 'display 1 cut 20,40,200,100', ''],
])('on display %i, a region %i wide gives "%s"', async (displayId, width, cut, shrunk) => {
  const { tempPath, thumbnailBase64 } = await capture(displayId, width);
  expect([readFileSync(tempPath, 'utf8'), atob(thumbnailBase64)]).toEqual([
    `${cut} at 90`,
    `${cut}${shrunk} at 78`,
  ]);
});

test('a picture that is smaller than its display promises is cut by its real size', async () => {
  system.sources = [source(1, 1440, 900)];
  const { tempPath } = await capture(1);
  expect(readFileSync(tempPath, 'utf8')).toBe('display 1 cut 10,20,100,50 at 90');
  expect(console.warn).toHaveBeenCalledWith(expect.stringContaining('ratioX=1.000'));
});

test.each([
  ['permissionDenied', 'darwin', { isBlocked: true }, 'PERMISSION_DENIED'],
  ['noSourcesPermission', 'darwin', { sources: [] }, 'PERMISSION_DENIED'],
  ['noSources', 'win32', { sources: [] }, undefined],
  ['multiDisplay', 'win32', { sources: [source(7), source(8)] }, 'DISPLAY_MATCH_FAILED'],
  ['emptyPermission', 'darwin', { sources: [source(1, 0, 0)] }, 'PERMISSION_DENIED'],
  ['emptyProtected', 'win32', { sources: [source(1, 0, 0)] }, undefined],
] as const)('fails with %s on %s, and leaves no file', async (text, platform, trouble, code) => {
  Object.assign(system, trouble);
  const message = t(`system.screenshot.${text}`, { n: 2 });
  await expect(capture(1, 100, platform)).rejects.toMatchObject({ message, code });
  expect(readdirSync(root)).toEqual([]);
});

test('only the user can read a picture', async () => {
  const { tempPath } = await capture(1);
  expect(isPrivate(tempPath)).toBe(true);
});

test('a sweep removes the pictures that are older than ten minutes', async () => {
  await folder().sweep();
  const leftAgo = async (ms: number) => {
    const { tempPath } = await capture(1);
    const then = new Date(clock.now() - ms);
    utimesSync(tempPath, then, then);
    return basename(tempPath);
  };
  await leftAgo(601_000);
  const young = await leftAgo(600_000);
  await folder().sweep();
  expect(readdirSync(join(root, 'screenshots'))).toEqual([young]);
});
