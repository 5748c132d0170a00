/*
 * Runs the management client against a server that plays prepared replies, with a clock moved by
 * hand and a journal in fake storage. The tests follow a request through its life: input refused
 * before anything is sent, replies refused by size, form or content, time running out, and writes
 * whose outcome is in doubt. What the journal still holds afterwards is the main evidence, because
 * an entry has to stay exactly as long as the outcome of its write is unknown.
 */
import { expect, test, vi } from 'vitest';
import { FakeStorage } from '#shared/base/testing/fake-storage';
import { envelope, playedServer, refusal } from '../answers/testing/played-server';
import { KnowledgeManagementClient } from './client';
import { knowledgeManagementJournal, type ManagementReceipt } from './journal';

const AT = '2026-01-05T09:30:00.000Z';
const BASE = {
  id: 'b1',
  ownerId: 'me',
  deletedAt: null,
  name: '笔记',
  revision: 0,
  enabled: true,
  createdAt: AT,
  updatedAt: AT,
};

/**
 * Replies are used up in the order given, so their order in a test tells which request gets which.
 * With none left, a request stays unanswered until its time is up or the client is disposed.
 */
function clientOf(...replies: Response[]) {
  const { options, clock, sent } = playedServer(...replies);
  const journal = knowledgeManagementJournal(new FakeStorage(), options.server.base, 'me');
  const told = { onUnauthorized: vi.fn(), onDispose: vi.fn() };
  const client = new KnowledgeManagementClient({ ...options, ...told, journal, ownerId: 'me' });
  return { client, clock, sent, journal, ...told };
}

/**
 * The default type has capitals and a charset, so a test that reads such a reply also shows that
 * neither gets in the way.
 */
const typed = (body: string | Uint8Array<ArrayBuffer>, type = 'Application/JSON; charset=utf-8') =>
  new Response(body, { headers: { 'Content-Type': type } });
const pair = { operationId: 'op', question: '问', answer: '答' };
/**
 * Takes the file first and the client later, so that a table can hold the call before a client
 * exists. The content is zero bytes, of which just the number matters.
 */
const upload =
  (fileName: string, size = 1) =>
  (client: KnowledgeManagementClient) =>
    client.uploadFile('b1', {
      operationId: 'op',
      fileName,
      file: new Blob([new Uint8Array(size)]),
    });

const NO_BASES = '{"code":0,"data":[]}';

// Trailing spaces are valid JSON, so padding changes the size and not the meaning. 65,536 bytes
// are 64 KiB, the ceiling of a call that names none of its own; the next test goes one byte over.
test('a reply of just the ceiling is read', async () => {
  expect(await clientOf(typed(NO_BASES.padEnd(65_536))).client.listBases()).toEqual([]);
});

// Each reply breaks one thing. The byte 0xff never occurs in UTF-8, so the quoted string around it
// can't be decoded. The failure comes with an HTTP status of success and is told by its code
// alone.
test.each([
  ['a byte too long', typed(NO_BASES.padEnd(65_537))],
  ['plain text', typed(NO_BASES, 'text/plain')],
  ['no UTF-8', typed(Uint8Array.of(0x22, 0xff, 0x22))],
  ['a failure in its envelope', typed('{"code":1,"message":"出错了","data":[]}')],
  ['one base twice', envelope([BASE, BASE])],
  ['four bases', envelope(['a', 'b', 'c', 'd'].map((id) => ({ ...BASE, id })))],
  ['somebody else’s', envelope([{ ...BASE, ownerId: 'other' }])],
])('a list of bases that is %s is refused', async (_, reply) => {
  await expect(clientOf(reply).client.listBases()).rejects.toThrow('KNOWLEDGE_PROTOCOL_INVALID');
});

// The file has 10,485,760 × 8 = 83,886,080 bits. At 262,144 a second they take 320 s, and with the
// 30 s of a plain write that makes 350,000 ms.
test.each<[string, number, (client: KnowledgeManagementClient) => Promise<unknown>]>([
  ['base', 30_000, (client) => client.createBase('笔记', 'op')],
  // 10 MiB at a quarter of a megabit.
  ['large file', 350_000, (client) => upload('a.pdf', 10_485_760)(client)],
])(
  'a %s that gets no answer is given up after %i ms, and stays in the journal',
  async (...given) => {
    const [, limitMs, write] = given;
    const { client, clock, journal } = clientOf();
    let failure = '';
    const end = write(client).catch((error) => {
      failure = String(error);
    });
    // One millisecond short of the limit nothing may have failed yet; the next one ends the
    // request. Together they pin the limit exactly.
    await clock.advance(limitMs - 1);
    expect(failure).toBe('');
    await clock.advance(1);
    await end;
    expect(failure).toContain('KNOWLEDGE_REQUEST_ABORTED');
    expect(journal.load()).toMatchObject([{ operationId: 'op' }]);
  },
);

// The number is how many entries stay. A 409 settles the matter, as the server has refused the
// write. After a 408, a 500 or an unreadable reply the base may exist all the same, so the entry
// has to stay.
test.each<[string, Response, number]>([
  ['a success', envelope(BASE), 0],
  ['a refusal', refusal(409), 0],
  ['a server’s time-out', refusal(408), 1],
  ['trouble of the server', refusal(500), 1],
  ['a reply that can’t be read', typed('{'), 1],
])('after %s the journal doesn’t hold what is known', async (_, reply, left) => {
  const { client, journal } = clientOf(reply);
  await client.createBase('笔记', 'op').catch(() => {});
  expect(journal.load()).toHaveLength(left);
});

// After the 409 the bases are listed. If the base already bears the wanted name, the change counts
// as made and revision 1 is returned; with another name the 409 is passed on.
test('a change that conflicts with itself is done, one that conflicts with another is not', async () => {
  const rename = (name: string) =>
    clientOf(refusal(409), envelope([{ ...BASE, name, revision: 1 }]))
      .client.updateBase('b1', { expectedRevision: 0, name: '复盘' })
      .then((base) => base.revision);
  expect(await rename('复盘')).toBe(1);
  await expect(rename('别处起的')).rejects.toThrow('KNOWLEDGE_HTTP_409');
});

// The deletion is repeated after 502 and 503, and the 404 then means that the base is gone, which
// is what was wanted. The rename meets a 409 on its second try, and even the list that clears it
// up has to be asked for twice. Moving the clock by 2000 ms covers the waits between the tries.
test('what a restart of the server has hidden is done', async () => {
  const { client, clock } = clientOf(refusal(502), refusal(503), refusal(404));
  const deletion = client.deleteBase('b1');
  await clock.advance(2000);
  await deletion;

  const renamed = envelope([{ ...BASE, name: '复盘', revision: 1 }]);
  const second = clientOf(refusal(502), refusal(409), refusal(503), renamed);
  const change = second.client.updateBase('b1', { expectedRevision: 0, name: '复盘' });
  await second.clock.advance(2000);
  expect((await change).revision).toBe(1);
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
};

// The last two rows are both a 404. One comes in the service's own envelope and says that the
// operation is unknown; the other is plain text from something else and says nothing about it.
// Both leave the entry in place.
test.each<[string, Response, string, number]>([
  ['has it and works on it', envelope({ ...RECORDED, state: 'QUEUED' }), 'b1', 0],
  ['is still getting it', envelope({ ...RECORDED, state: 'UPLOADING' }), 'OPERATION_PENDING', 1],
  ['knows nothing of it', refusal(404), 'OPERATION_UNKNOWN', 1],
  ['isn’t there', new Response('404 page not found', { status: 404 }), 'ApiFailure', 1],
])('a write whose reply was lost is asked about: the server %s', async (_, reply, told, left) => {
  // The 502 goes to the write and the second reply to the recovery, so a creating write isn't
  // repeated by itself after a 502.
  const { client, journal } = clientOf(refusal(502), reply);
  await client.saveQa('b1', pair).catch(() => {});
  const [receipt] = journal.load() as [ManagementReceipt];
  const outcome = client.recoverOperation(receipt).then(({ baseId }) => baseId, String);
  expect(await outcome).toContain(told);
  expect(journal.load()).toHaveLength(left);
});

test('a 401 is told, and a client that is disposed gives nothing any more', async () => {
  const { client, sent, onUnauthorized, onDispose } = clientOf(refusal(401));
  await expect(client.listBases()).rejects.toThrow('KNOWLEDGE_HTTP_401');
  // No reply is left for this request, so it is still open when the client is disposed.
  const underWay = client.listBases();
  client.dispose();
  client.dispose();
  await expect(underWay).rejects.toThrow('KNOWLEDGE_SCOPE_CHANGED');
  await expect(client.createBase('笔记', 'op')).rejects.toThrow('KNOWLEDGE_SCOPE_CHANGED');
  // Two requests were sent, the refused list and the open one; the creation after disposal never
  // left. The second dispose doesn't tell onDispose again.
  expect(
    [sent, onUnauthorized.mock.calls, onDispose.mock.calls].map(({ length }) => length),
  ).toEqual([2, 1, 1]);
});

// Most cases lie just past a limit: an answer of 5000 and a question of 1 make 5001 characters
// together, and 10,485,761 bytes are one more than 10 MiB.
test.each<[string, (client: KnowledgeManagementClient) => Promise<unknown>]>([
  ['an id that would leave its path', (client) => client.deleteBase('../x')],
  ['a change of nothing', (client) => client.updateBase('b1', { expectedRevision: 0 })],
  ['a long question', (client) => client.saveQa('b1', { ...pair, question: '问'.repeat(201) })],
  ['a long pair', (client) => client.saveQa('b1', { ...pair, answer: '答'.repeat(5000) })],
  ['an edit without its revision', (client) => client.saveQa('b1', { ...pair, documentId: 'd1' })],
  [
    'versions before 0',
    (client) => client.listDocumentVersions({ baseId: 'b1', kind: 'QA', documentId: 'd1' }, 0),
  ],
  ['an empty file', upload('a.txt', 0)],
  ['a file that is a byte too big', upload('A.DOCX', 10_485_761)],
  ['an old Word file', upload('A.doc')],
  ['a name with a slash', upload('a\\b.md')],
])('%s is neither journaled nor sent', async (_, ask) => {
  // Without replies, a request that slipped through would hang; the empty list of sent requests
  // shows that none did.
  const { client, sent, journal } = clientOf();
  await expect(ask(client)).rejects.toThrow('KNOWLEDGE_INPUT_INVALID');
  expect([sent, journal.load()]).toEqual([[], []]);
});
