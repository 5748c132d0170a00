/*
 * Checks the key under which a page's journal stores an operation, and what it refuses to add or
 * load. `open` builds a new journal over the same storage each time, so what it finds comes from
 * storage alone.
 */
import { expect, test } from 'vitest';
import { FakeStorage } from '#shared/base/testing/fake-storage';
import { knowledgeOperationJournal } from './journal';
import { INTERVIEW, id, OPERATION } from './testing/records';

const BASE = 'https://a.example/api/v1';

test('a page’s journal is one per server, owner and interview, and takes each id once', () => {
  const storage = new FakeStorage();
  const open = (base = BASE, owner = 'me') =>
    knowledgeOperationJournal(storage, base, owner, INTERVIEW);
  open().add(OPERATION);
  const key = `quorvel-knowledge-operation-v1:${encodeURIComponent(`["${BASE}","me","${INTERVIEW}"]`)}:${OPERATION}`;
  expect([...storage.entries]).toEqual([[key, '1']]);
  // The trailing slash is dropped from the base, so both spellings share one journal; another
  // owner's stays empty.
  expect([open(`${BASE}/`).load(), open(BASE, 'you').load()]).toEqual([[OPERATION], []]);

  expect(() => open().add(OPERATION)).toThrow('KNOWLEDGE_OPERATION_EXISTS');
  // Ids are taken only in lower case, or one operation could have two keys.
  expect(() => open().add(id(2).replace('0', 'A'))).toThrow('KNOWLEDGE_OPERATION_INVALID');
  expect(() => open('https://user@a.example')).toThrow('KNOWLEDGE_SCOPE_INVALID');
  // An entry with a value other than `1` makes the whole load fail instead of being skipped.
  storage.setItem(key, '2');
  expect(open().load).toThrow('KNOWLEDGE_JOURNAL_INVALID');
});
