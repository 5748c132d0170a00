import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { RendererStorageBackupFile } from './backup-file';
import { type BackupScheduler, createBackupScheduler, type SnapshotSource } from './scheduler';

let folder: string;
let clock: FakeClock;
let log: string[];
let windows: SnapshotSource[];
let file: RendererStorageBackupFile;
let scheduler: BackupScheduler;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'quorvel-backup-'));
  clock = new FakeClock();
  log = [];
  windows = [];
  file = new RendererStorageBackupFile(join(folder, 'backup.json'));
  scheduler = createBackupScheduler({
    file,
    listSources: () => windows,
    isRendererPage: (address) => address.endsWith('index.html'),
    appVersion: '4.2.0',
    log: (line) => log.push(line),
    clock,
  });
});
afterEach(() => rmSync(folder, { recursive: true }));

/** A window whose page answers like this. */
function page(answer: () => unknown, address = 'file:///app/index.html'): SnapshotSource {
  return {
    isDestroyed: () => false,
    getURL: () => address,
    executeJavaScript: async () => answer(),
  };
}
const silent = () => new Promise(() => {});
const crashed = () => Promise.reject(new Error('Script failed to execute'));

test('the first window that answers is copied, with one line in the log', async () => {
  windows = [page(crashed), page(() => ({ theme: 'dark' })), page(() => ({ theme: 'light' }))];
  expect(await scheduler.capture('load')).toBe('written');
  expect(await scheduler.capture('interval')).toBe('unchanged');
  expect(await file.read()).toMatchObject({ origin: 'file://', entries: { theme: 'dark' } });
  expect(log).toEqual(['[storage-backup] load: written (1 keys, 16 bytes)']);
});

test('a window that never answers uses up the time of all', async () => {
  windows = [page(silent), page(() => ({ theme: 'dark' }))];
  const result = scheduler.capture('quit', 1500);
  await clock.advance(1500);
  expect(await result).toBe('failed');
  expect(log).toEqual(['[storage-backup] quit: no window answered in time']);
});

test('other pages are not asked, and a strange answer is not written', async () => {
  windows = [page(() => expect.fail('asked'), 'https://quorvel.example/')];
  expect(await scheduler.capture('load')).toBe('no-source');
  windows.push(page(() => ({ theme: 7 })));
  expect(await scheduler.capture('load')).toBe('rejected');
  expect(log).toEqual(['[storage-backup] load: snapshot rejected (invalid shape)']);
});

test('a disk that refuses the copy fails nobody', async () => {
  mkdirSync(join(folder, 'backup.json/in the way'), { recursive: true });
  windows = [page(() => ({ theme: 'dark' }))];
  expect(await scheduler.capture('interval')).toBe('failed');
  await scheduler.clear();
  expect(log).toEqual([
    expect.stringMatching(/^\[storage-backup\] interval: write failed \([A-Z]+\)$/),
    expect.stringMatching(/^\[storage-backup\] clear failed \([A-Z_]+\)$/),
  ]);
});

test('a copy is taken every minute until the end', async () => {
  let asked = 0;
  windows = [page(() => ++asked)];
  scheduler.start();
  await clock.advance(120_000);
  scheduler.stop();
  await clock.advance(120_000);
  expect([asked, clock.waiting]).toEqual([2, 0]);
});
