import { expect, test } from 'vitest';
import { FakeStorage } from '#shared/base/testing/fake-storage';
import { accountExportJournal } from './account-export-journal';

const BASE = 'https://api.example/api/v1';
const PREFIX =
  'quorvel-account-export-v1:%5B%22https%3A%2F%2Fapi.example%2Fapi%2Fv1%22%2C%22u1%22%5D:';

const uuid = (n: number) => `abcdef00-0000-4000-8000-${String(n).padStart(12, '0')}`;
const [KEY, JOB] = [uuid(1), uuid(900)];

function open() {
  const storage = new FakeStorage();
  return { storage, journal: accountExportJournal(storage, BASE, 'u1') };
}

test('a receipt is found again by its user on its server, and by nobody else', () => {
  const { storage, journal } = open();
  journal.begin(uuid(2));
  journal.begin(KEY);
  journal.bind(KEY, JOB);

  expect(storage.getItem(PREFIX + KEY)).toBe(`{"v":1,"jobId":"${JOB}"}`);
  expect(accountExportJournal(storage, `${BASE}/`, 'u1').load()).toEqual([
    { requestKey: KEY, jobId: JOB },
    { requestKey: uuid(2), jobId: null },
  ]);
  expect(accountExportJournal(storage, BASE, 'u2').load()).toEqual([]);
  expect(accountExportJournal(storage, 'https://other.example/api/v1', 'u1').load()).toEqual([]);
});

test('a receipt belongs to one job for good', () => {
  const { journal } = open();
  expect(() => journal.bind(KEY, JOB)).toThrow('EXPORT_RECEIPT_CONFLICT');
  journal.begin(KEY);
  expect(() => journal.bind(KEY, JOB.toUpperCase())).toThrow('EXPORT_RECEIPT_INVALID');
  journal.bind(KEY, JOB);
  journal.bind(KEY, JOB);
  expect(() => journal.bind(KEY, uuid(901))).toThrow('EXPORT_RECEIPT_CONFLICT');
  expect(() => journal.remove(KEY, null)).toThrow('EXPORT_RECEIPT_CONFLICT');
  journal.remove(KEY, JOB);
  expect(journal.load()).toEqual([]);
});

test('fifty receipts leave room for no new one', () => {
  const { journal } = open();
  for (let n = 1; n <= 50; n++) journal.begin(uuid(n));
  expect(() => journal.begin(uuid(51))).toThrow('EXPORT_RECOVERY_REQUIRED');
  expect(journal.begin(KEY)).toEqual({ requestKey: KEY, jobId: null });
});

test.each([
  [KEY, '{"v":1,"jobId":null,"more":1}'],
  [KEY, '{"v":2,"jobId":null}'],
  [KEY, '{"v":1,'],
  [KEY, `{"v":1,"jobId":null}${' '.repeat(256)}`],
  ['notes', '{"v":1,"jobId":null}'],
])('a damaged item fails the load and stays: %s %s', (key, text) => {
  const { storage, journal } = open();
  storage.setItem(PREFIX + key, text);
  expect(() => journal.load()).toThrow('EXPORT_RECEIPT_INVALID');
  expect(storage.length).toBe(1);
});

test('a storage that is full says so', () => {
  const { storage, journal } = open();
  storage.isFull = true;
  expect(() => journal.begin(KEY)).toThrow('EXPORT_JOURNAL_UNAVAILABLE');
});

test.each([
  [BASE, ''],
  ['file:///api/v1', 'u1'],
  ['https://me:secret@api.example/api/v1', 'u1'],
  [`${BASE}?debug=1`, 'u1'],
  ['api/v1', 'u1'],
])('there is no journal for %s and "%s"', (base, owner) => {
  expect(() => accountExportJournal(new FakeStorage(), base, owner)).toThrow(
    'EXPORT_SCOPE_INVALID',
  );
});
