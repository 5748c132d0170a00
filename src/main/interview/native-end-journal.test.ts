/*
 * Tries the journal of interview ends on real files in a fresh temporary folder for each test.
 * Sound records go in through the journal, while damaged ones are written straight into its
 * folder, past the checks of `add`. Because `add` loads everything first, one bad entry stops both
 * reading and writing until `quarantine` moves it away. The limits come from the journal itself: a
 * week of seconds, 256 bytes a file and 50 entries.
 */
import { createHash } from 'node:crypto';
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { isPrivate } from '../files/testing/is-private';
import { fileNativeEndJournal, nativeEndNamespace } from './native-end-journal';

const SCOPE = {
  apiBase: 'https://api.test/api/v1',
  ownerId: 'aaaaaaaa-0000-0000-0000-00000000000f',
};
const INVALID = 'NATIVE_END_JOURNAL_INVALID';

const id = (number: number) => `abcdef00-0000-0000-0000-${String(number).padStart(12, '0')}`;
const end = (number: number, seconds: number | null = 60) => ({
  interviewId: id(number),
  nativeDurationSeconds: seconds,
});
/**
 * A sound record for id 9, which a change then spoils in one respect. Spreading `end(n)` over it
 * gives a sound record for another id.
 */
const text = (change: object = {}) => JSON.stringify({ v: 1, ended: true, ...end(9), ...change });

function open(options?: { serverTimed: boolean }) {
  const root = mkdtempSync(join(tmpdir(), 'quorvel-ends-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  // Opening the journal creates this folder, so tests may write into it before the first `add`.
  const folder = join(root, nativeEndNamespace(SCOPE.apiBase, SCOPE.ownerId));
  return { root, folder, journal: fileNativeEndJournal(root, SCOPE, options) };
}

test('an end is a private file, found again by the next process until it is removed', () => {
  const { root, folder, journal } = open();
  // 604,800 seconds is 7 × 24 × 3600, the longest duration still taken. The id is stored in lower
  // case, and adding 2 before 1 shows that loading sorts.
  journal.add({ interviewId: id(2).toUpperCase(), nativeDurationSeconds: 604_800 });
  journal.add(end(1, 0));
  const file = join(folder, `${id(1)}.end`);
  expect(readFileSync(file, 'utf8')).toBe(
    `{"v":1,"interviewId":"${id(1)}","ended":true,"nativeDurationSeconds":0}`,
  );
  expect([file, folder].map(isPrivate)).toEqual([true, true]);

  // These files are empty and would fail as records, so the load below succeeds only because their
  // names are skipped.
  for (const stray of ['.DS_Store', 'Thumbs.db', `.${id(3)}.0123456789abcdef.tmp`]) {
    writeFileSync(join(folder, stray), '');
  }
  const later = fileNativeEndJournal(root, SCOPE);
  expect(later.load()).toEqual([end(1, 0), end(2, 604_800)]);
  later.remove(id(2).toUpperCase());
  // Removing an end that isn't there does nothing, but an id that is no UUID is refused before it
  // can become part of a path.
  later.remove(id(7));
  expect(later.load()).toEqual([end(1, 0)]);
  expect(() => later.remove('../prefs')).toThrow(INVALID);
});

test('the folder is named after server and user, however they are spelled', () => {
  // URL parsing lowers scheme and host and drops the default port 443; the closing slash and the
  // capitals of the user's id go separately.
  const scope = `["${SCOPE.apiBase}","${SCOPE.ownerId}","NATIVE_END"]`;
  expect(nativeEndNamespace('HTTPS://API.test:443/api/v1/', SCOPE.ownerId.toUpperCase())).toBe(
    createHash('sha256').update(scope).digest('hex'),
  );
  for (const base of [
    'ftp://a.test',
    'https://me@a.test',
    'https://a.test?x',
    'https://a.test#x',
  ]) {
    expect(() => nativeEndNamespace(base, SCOPE.ownerId)).toThrow(INVALID);
  }
});

const write = (content: string) => (path: string) => writeFileSync(path, content);

test.each<[string, (path: string) => void, string?]>([
  ['more than a week', write(text({ nativeDurationSeconds: 604_801 }))],
  ['a fraction', write(text({ nativeDurationSeconds: 1.5 }))],
  ['no duration', write(text({ nativeDurationSeconds: null }))],
  ['one key more', write(text({ token: '' }))],
  ['another version', write(text({ v: 2 }))],
  ['the id of another file', write(text({ interviewId: id(8) }))],
  ['a name in capitals', write(text()), `${id(9).toUpperCase()}.end`],
  ['257 bytes', write(text().padEnd(257))],
  ['half a record', write(text().slice(0, 40))],
  ['a folder in its place', (path) => void mkdirSync(path)],
  [
    'a link in its place',
    (path) => {
      // Two steps up from the entry is the root, outside the journal's folder. The target holds a
      // sound record, so the link itself is what gets refused.
      const elsewhere = join(path, '../../elsewhere');
      writeFileSync(elsewhere, text());
      symlinkSync(elsewhere, path, 'junction');
    },
  ],
])('an entry with %s blocks the journal until it is put aside', (_what, make, name) => {
  const { folder, journal } = open();
  const damaged = name ?? `${id(9)}.end`;
  journal.add(end(1));
  make(join(folder, damaged));

  expect(() => journal.load()).toThrow(INVALID);
  expect(() => journal.add(end(2))).toThrow(INVALID);
  expect(journal.quarantine()).toEqual([damaged]);
  expect(journal.load()).toEqual([end(1)]);
  // The new name has the time and random digits in front, hence the loose match.
  expect(readdirSync(join(folder, 'quarantine'))).toEqual([expect.stringContaining(damaged)]);
});

test('a full journal takes only what it holds already', () => {
  const { folder, journal } = open();
  const plant = (number: number) => write(text(end(number)))(join(folder, `${id(number)}.end`));
  for (let number = 1; number <= 50; number++) plant(number);

  // The same end again returns before the count is looked at. With 61 seconds instead of 60 it
  // contradicts the stored one, which is also found before the journal counts as full.
  journal.add(end(50));
  expect(() => journal.add(end(50, 61))).toThrow(INVALID);
  expect(() => journal.add(end(51))).toThrow('NATIVE_END_JOURNAL_FULL');
  plant(51);
  expect(() => journal.load()).toThrow(INVALID);
});

test('only a server-timed journal takes an end without a duration', () => {
  expect(() => open().journal.add(end(1, null))).toThrow(INVALID);
  const { journal } = open({ serverTimed: true });
  journal.add(end(1, null));
  expect(journal.load()).toEqual([end(1, null)]);
});

test('a link in place of the folder is not followed', () => {
  const { root, folder, journal } = open();
  rmSync(folder, { recursive: true });
  const elsewhere = join(root, 'elsewhere');
  mkdirSync(elsewhere);
  // The kind of link that every user of Windows may make.
  symlinkSync(elsewhere, folder, 'junction');

  // An open journal checks its folder again at each `add`, and opening a new one refuses the link
  // too.
  expect(() => journal.add(end(1))).toThrow(INVALID);
  expect(() => fileNativeEndJournal(root, SCOPE)).toThrow(INVALID);
});
