/*
 * Pins down the journal's stored format and its refusals, and how a server receipt is matched with
 * a journal entry. The journal tests run on a fake storage, so they can compare raw keys and
 * values, plant damaged text or make a write vanish. The receipt tests lay small changes over one
 * valid receipt and one valid entry.
 */
import { expect, test } from 'vitest';
import { FakeStorage } from '#shared/base/testing/fake-storage';
import { knowledgeManagementJournal, type ManagementReceipt } from './journal';
import { parseManagementOperationReceipt } from './receipt';

const BASE = 'https://a.example/api';
const KEY =
  'quorvel-knowledge-management-v1:%5B%22https%3A%2F%2Fa.example%2Fapi%22%2C%22me%22%5D:op';
const VALUE =
  '{"v":1,"action":"QA","baseId":"b1","documentId":null,"versionId":null,"documentKind":"QA","expectedRevision":null}';
/**
 * The members stand in another order than in `VALUE`, so the first test also shows that the stored
 * order comes from the schema.
 */
const ENTRY = {
  operationId: 'op',
  documentKind: 'QA',
  action: 'QA',
  baseId: 'b1',
  documentId: null,
  versionId: null,
  expectedRevision: null,
} satisfies ManagementReceipt;

function opened() {
  const storage = new FakeStorage();
  return { storage, journal: knowledgeManagementJournal(storage, BASE, 'me') };
}

test('an entry is stored once, in its fixed form, for one owner on one server', () => {
  const { storage, journal } = opened();
  journal.begin(ENTRY);
  journal.begin(ENTRY);
  expect([...storage.entries]).toEqual([[KEY, VALUE]]);
  // The trailing slash must lead to the same key, or entries would be lost from sight when the
  // address is spelled differently.
  expect(knowledgeManagementJournal(storage, `${BASE}/`, 'me').load()).toEqual([ENTRY]);
  expect(knowledgeManagementJournal(storage, BASE, 'other').load()).toEqual([]);

  // The same operation id with other content is a conflict, for `begin` as for `remove`, and
  // leaves the stored entry as it was.
  expect(() => journal.begin({ ...ENTRY, baseId: 'b2' })).toThrow('KNOWLEDGE_RECEIPT_CONFLICT');
  expect(() => journal.remove({ ...ENTRY, baseId: 'b2' })).toThrow('KNOWLEDGE_RECEIPT_CONFLICT');
  journal.remove(ENTRY);
  expect(storage.length).toBe(0);
});

// Each value sits under a key of this owner. The padded one is still valid JSON, just one
// character over the limit of 1024.
test.each([
  ['no JSON', '{'],
  ['too long', VALUE.padEnd(1025)],
  ['of another release', VALUE.replace('"v":1', '"v":2')],
  ['one member too rich', VALUE.replace('{', '{"text":"",')],
  ['a document without its revision', VALUE.replace('"documentId":null', '"documentId":"d1"')],
])('an entry that is %s blocks every further write', (_, value) => {
  const { storage, journal } = opened();
  storage.setItem(KEY, value);
  // The new entry has an id of its own; it fails because `begin` loads the whole journal before it
  // adds something.
  expect(() => journal.begin({ ...ENTRY, operationId: 'next' })).toThrow(
    'KNOWLEDGE_RECEIPT_INVALID',
  );
});

test('the 201st write is refused, and so is one that the storage loses', () => {
  const { storage, journal } = opened();
  // Fills the journal with `op0` to `op199`. `op` would be one more and is refused, while `op7` is
  // already stored with the same content and passes before the count.
  for (let n = 0; n < 200; n++) storage.setItem(KEY + n, VALUE);
  expect(() => journal.begin(ENTRY)).toThrow('KNOWLEDGE_RECOVERY_REQUIRED');
  journal.begin({ ...ENTRY, operationId: 'op7' });

  storage.entries.clear();
  // A storage that drops the write without an error is found out when `begin` reads the value
  // back.
  storage.setItem = () => {};
  expect(() => journal.begin(ENTRY)).toThrow('KNOWLEDGE_JOURNAL_UNAVAILABLE');
});

const RECORDED = {
  protocolVersion: 1,
  operationId: 'op',
  kind: 'VERSION',
  outcome: 'RECORDED',
  baseId: 'b1',
  documentId: 'd1',
  versionId: 'v1',
  documentKind: 'QA',
  state: 'QUEUED',
};
const GONE = {
  outcome: 'UNAVAILABLE',
  baseId: null,
  documentId: null,
  versionId: null,
  documentKind: null,
  state: null,
};

// In the last row the entry names document `d2` but the receipt `d1`. An `undefined` state is
// refused since null has to be stated.
test.each([
  [{}, {}, true],
  [GONE, {}, true],
  [{ ...GONE, state: 'READY' }, {}, false],
  [{ ...GONE, state: undefined }, {}, false],
  [{ baseId: 'b2' }, {}, false],
  [{ kind: 'BASE' }, {}, false],
  [{}, { documentId: 'd2', expectedRevision: 0 }, false],
])('a receipt with %j for an entry with %j is read: %s', (change, entry, isRead) => {
  const read = () =>
    parseManagementOperationReceipt({ ...RECORDED, ...change }, { ...ENTRY, ...entry });
  if (isRead) expect(read).not.toThrow();
  else expect(read).toThrow('KNOWLEDGE_PROTOCOL_INVALID');
});
