/*
 * Exercises the backup file on a real disk, in a temporary folder that is made and removed around
 * each test. Every test starts with a new RendererStorageBackupFile, which remembers no earlier
 * copy. save() fixes the version, origin and time, so results differ only by the entries, and
 * read() shows what has reached the disk.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { isPrivate } from '../files/testing/is-private';
import { MAX_BACKUP_BYTES, RendererStorageBackupFile, validateEntries } from './backup-file';
import type { StorageEntries } from './clear-tokens';

let folder: string;
let file: RendererStorageBackupFile;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'quorvel-backup-'));
  file = new RendererStorageBackupFile(join(folder, 'renderer-storage-backup.json'));
});
afterEach(() => rmSync(folder, { recursive: true }));

const nowMs = Date.UTC(2026, 0, 5, 9, 30);
const save = (entries: StorageEntries) =>
  file.save(entries, { appVersion: '4.2.0', origin: 'file://', nowMs });

test('a copy is one private file, written only when something changed', async () => {
  expect(await save({ guide: 'done', draft: '你好' })).toBe('written');
  expect(readFileSync(file.filePath, 'utf8')).toBe(
    '{"schema":1,"appVersion":"4.2.0","savedAt":"2026-01-05T09:30:00.000Z",' +
      '"origin":"file://","entries":{"guide":"done","draft":"你好"}}',
  );
  expect(isPrivate(file.filePath)).toBe(true);
  // The folder holds nothing else, so the atomic write has left no temporary file behind.
  expect(readdirSync(folder)).toEqual(['renderer-storage-backup.json']);

  // Same pairs in another order, so the hash is the same and the file is left alone.
  expect(await save({ draft: '你好', guide: 'done' })).toBe('unchanged');
  expect(await save({ draft: '你', guide: 'done' })).toBe('written');
  expect((await file.read())?.entries).toEqual({ draft: '你', guide: 'done' });
});

test('what is asked for happens in order, and a removed copy is written anew', async () => {
  // None of the calls is awaited before the next. The last save writes although its entries are
  // the same, because the removal before it has made the file forget its hash.
  const results = [save({ a: '1' }), save({ a: '1' }), file.remove(), save({ a: '1' })];
  expect(await Promise.all(results)).toEqual(['written', 'unchanged', undefined, 'written']);
  await file.remove();
  await expect(file.remove()).resolves.toBeUndefined();
  expect(readdirSync(folder)).toEqual([]);
});

test('a write that fails costs only itself', async () => {
  // A folder with something in it stands at the file's path, so the write can't replace it.
  mkdirSync(join(file.filePath, 'in the way'), { recursive: true });
  await expect(save({ a: '1' })).rejects.toThrow();
  rmSync(file.filePath, { recursive: true });
  // The same entries are written now: the failed attempt neither remembered its hash nor blocked
  // the queue.
  expect(await save({ a: '1' })).toBe('written');
});

test('a storage that is too large leaves the last copy alone', async () => {
  await save({ a: '1' });
  // The character takes three bytes in UTF-8, and repeat() rounds the count down to 3495253. The
  // value is thus 10485759 bytes, one below the limit, and the JSON around it takes it over.
  // Counted in characters it would pass.
  expect(await save({ a: '汉'.repeat(MAX_BACKUP_BYTES / 3) })).toBe('rejected');
  expect((await file.read())?.entries).toEqual({ a: '1' });
  // The rejected save has not replaced the remembered hash, so the earlier entries still count as
  // saved.
  expect(await save({ a: '1' })).toBe('unchanged');
});

test.each([
  ['{"schema":2,"appVersion":"4","savedAt":"","origin":"","entries":{}}'],
  ['{"schema":1,"appVersion":"4","savedAt":"","origin":"","entries":{"a":1}}'],
  ['{"schema":1,"appVer'],
])('the file %s is no copy', async (text) => {
  writeFileSync(file.filePath, text);
  expect(await file.read()).toBeUndefined();
});

// One value that isn't text refuses the whole answer, not just its key. A Date has no entries of
// its own and would pass for an empty storage if only the values were checked.
test.each([
  [{ a: '1' }, { a: '1' }],
  [{ a: '1', b: null }, undefined],
  [['1'], undefined],
  [new Date(), undefined],
  [null, undefined],
])('a page that answers %j gives the entries %j', (answer, entries) => {
  expect(validateEntries(answer)).toEqual(entries);
});

const session = (token: string | null, refreshToken: string | null) =>
  JSON.stringify({
    state: { token, refreshToken, user: { id: 'u1' }, isLoggedIn: true },
    version: 0,
  });

// A sealed token stays while a clear one beside it becomes null. Text that can't be parsed loses
// its whole key, since a token may sit anywhere in it.
test.each([
  ['a plain session', session('eyJ.clear.one', 'clear-two'), session(null, null)],
  ['a half sealed one', session('sealed:v1:AAEC', 'clear-two'), session('sealed:v1:AAEC', null)],
  ['a sealed one', session('sealed:v1:AAEC', null), session('sealed:v1:AAEC', null)],
  ['one of another shape', '{"state":null}', '{"state":null}'],
  ['one that nobody can read', '{"state":{"token":"eyJ.clear', undefined],
])('of %s no clear token reaches the disk', async (_what, stored, copied) => {
  // A field named "token" under another key has to survive: only the session's record is changed.
  const others = { 'quorvel:guide': '{"token":"not ours to judge"}', theme: 'dark' };
  await save({ 'quorvel-auth': stored, ...others });
  expect((await file.read())?.entries).toEqual(
    copied === undefined ? others : { 'quorvel-auth': copied, ...others },
  );
});
