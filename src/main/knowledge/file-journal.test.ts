/*
 * Runs the journal on a real temporary folder and looks at the marker files themselves. Each
 * open() makes a new journal over the same root, so what one sees of another must have come
 * through the disk.
 */
import { createHash, randomUUID } from 'node:crypto';
import * as fs from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { isPrivate } from '../files/testing/is-private';
import { fileKnowledgeJournal } from './file-journal';

const [ownerId, interviewId, operationId] = [randomUUID(), randomUUID(), randomUUID()];
const scope = {
  apiBase: 'https://a.example/api/v1',
  ownerId,
  interviewId,
  kind: 'answer',
} as const;

function journals() {
  const root = fs.mkdtempSync(join(tmpdir(), 'quorvel-journals-'));
  onTestFinished(() => fs.rmSync(root, { recursive: true }));
  // Written out by hand, as the folder is found only by the hash of this exact text. If the code
  // built the name differently, markers already on a disk would no longer be found.
  const name = `["https://a.example/api/v1","${ownerId}","${interviewId}"]`;
  return {
    open: (more = {}) => fileKnowledgeJournal(root, { ...scope, ...more }),
    folder: join(root, createHash('sha256').update(name).digest('hex')),
  };
}

test('an id is a private marker file, seen by every journal of its scope, which leaves nothing behind', () => {
  const { open, folder } = journals();
  open().add(operationId);
  const file = join(folder, `${operationId}.pending`);
  expect([fs.readFileSync(file, 'utf8'), isPrivate(file)]).toEqual(['1', true]);
  // The first is the same address in another spelling, with the default port and a closing slash,
  // so it leads to the same folder. Another kind or owner changes the hash, and finds nothing.
  const others = [
    { apiBase: 'HTTPS://A.example:443/api/v1/' },
    { kind: 'expansion' },
    { ownerId: randomUUID() },
  ];
  expect(others.map((more) => open(more).load())).toEqual([[operationId], [], []]);

  expect(() => open().add(operationId)).toThrow('EEXIST');
  const later = randomUUID();
  open().add(later);
  open().remove(operationId);
  // Removing twice is no error, and the folder survives both times because the later marker is
  // still in it.
  open().remove(operationId);
  expect(open().load()).toEqual([later]);
  open().remove(later);
  expect([open().load(), fs.existsSync(folder)]).toEqual([[], false]);
});

test('it takes fifty ids, and nothing that could be a path', () => {
  const journal = journals().open();
  expect(() => journal.add('../elsewhere')).toThrow('KNOWLEDGE_OPERATION_INVALID');
  expect(() => journal.remove('../elsewhere')).toThrow('KNOWLEDGE_OPERATION_INVALID');
  // The limit is checked before adding: the fiftieth finds 49 and goes in, the next finds 50 and
  // is refused.
  for (let n = 0; n < 50; n++) journal.add(randomUUID());
  expect(() => journal.add(operationId)).toThrow('KNOWLEDGE_RECOVERY_REQUIRED');
});

test('a marker that was never finished stands for nothing that was sent', () => {
  const { open, folder } = journals();
  open().add(operationId);
  fs.writeFileSync(join(folder, `${randomUUID()}.pending`), '');
  expect(open().load()).toEqual([operationId]);
});

test('a folder with a foreign file, or a link in its place, is not trusted', () => {
  const { open, folder } = journals();
  const journal = open();
  fs.mkdirSync(folder);
  // It needs content, because an empty file would be skipped before its name is checked. One wrong
  // name makes the whole load fail.
  fs.writeFileSync(join(folder, 'notes.pending'), '1');
  expect(journal.load).toThrow('KNOWLEDGE_JOURNAL_INVALID');
  fs.renameSync(folder, `${folder}-real`);
  // The type matters on Windows only. The link itself is examined, not the folder behind it, so
  // opening already throws, before any load.
  fs.symlinkSync(`${folder}-real`, folder, 'junction');
  expect(open).toThrow('KNOWLEDGE_JOURNAL_INVALID');
});
