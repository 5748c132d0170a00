/*
 * Runs the knowledge endpoints over HTTP against one server that the tests share. Before each test
 * the server is reset and a new client signs in, with an empty journal of its own. Files are
 * worked on by the server's clock, so a test uploads one, moves time on by PROCESSED_MS and then
 * reads the result. The last test goes through a plain client, because it compares bare status
 * codes.
 */
import { strToU8, zipSync } from 'fflate';
import { PDFDocument } from 'pdf-lib';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { bearer, Connection } from '#shared/api/connection';
import { FakeStorage } from '#shared/base/testing/fake-storage';
import type { IntakeResult } from '#shared/knowledge/documents';
import { KnowledgeManagementClient } from '#shared/knowledge/management/client';
import {
  knowledgeManagementJournal,
  type ManagementReceipt,
} from '#shared/knowledge/management/journal';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { LOGIN } from '../seed';
import { startServer } from '../server';
import { TestClient } from '../test-client';
import { PROCESSED_MS } from './knowledge/records';
import { EMPTY_BASE, NOTES_BASE } from './knowledge/seed';
import { SEED_RESUMES } from './resumes-seed';

/** The server is asked through the application's own client, whose readers forgive nothing. */

const resumeId = SEED_RESUMES[0]?.id ?? '';
/**
 * Awaited at the top level because the clients need the server's address, and before the table of
 * files further down is built.
 */
const server = await startServer({ clock: new FakeClock(Date.now()) });
const plain = new TestClient(server.url);
let client: KnowledgeManagementClient;

afterAll(() => server.close());
beforeEach(() => {
  // Tests use the operation ids "op" and "fact" again for other content, so what an earlier test
  // stored under them has to go first.
  server.steer.reset();
  const { token, user } = server.steer.signIn(LOGIN.phone, 'a'.repeat(64));
  plain.token = token;
  client = new KnowledgeManagementClient({
    clock: new FakeClock(),
    ownerId: user.id,
    server: new Connection({
      base: server.url,
      fetch,
      clock: new FakeClock(),
      headers: bearer(token),
    }),
    journal: knowledgeManagementJournal(new FakeStorage(), server.url, user.id),
    isCurrent: () => true,
    onUnauthorized() {},
  });
});

/**
 * The operation id is fixed, so two calls within one test are the same operation sent twice. A
 * test that needs a second upload of its own has to bring another id.
 */
const upload = (fileName: string, bytes: Uint8Array) =>
  client.uploadFile(EMPTY_BASE, {
    operationId: 'op',
    fileName,
    file: new Blob([Buffer.from(bytes)]),
  });
/**
 * Turns the reply to an upload into the ids that later calls expect, with the document's and the
 * version's under names of their own.
 */
const named = ({ document: { id, baseId, kind }, version }: IntakeResult) => ({
  baseId,
  kind,
  documentId: id,
  versionId: version.id,
});

/**
 * The default font of pdf-lib has no Chinese characters, so this serves for Latin text, and
 * printedPdf for the rest.
 */
async function pdfSaying(text: string): Promise<Uint8Array> {
  const pdf = await PDFDocument.create();
  pdf.addPage().drawText(text);
  return pdf.save();
}

/** As a browser prints it, with radicals in place of characters. Its font gives each code as it stands. */
function printedPdf(lines: string[]): Buffer {
  // The font reads two bytes for a character, the high one first, while Buffer writes the low one
  // first; hence the swap. "甲" is U+7532: it is written as 32 75 and becomes "7532".
  const codes = (text: string) => Buffer.from(text, 'utf16le').swap16().toString('hex');
  // Tj draws a line and T* moves down to the next one, by the 18 points that TL sets.
  const shown = lines.map((line) => `<${codes(line)}> Tj T*`).join(' ');
  // Length counts bytes. The number of characters will do here because the streams hold nothing
  // but ASCII, the Chinese text being in hex.
  const stream = (text: string) => `<</Length ${text.length}>>stream\n${text}\nendstream`;
  // The order matters: an object's number is its place in this list plus one, and references such
  // as "4 0 R" count on it.
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 4 0 R/Resources<</Font<</F 5 0 R>>>>>>',
    stream(`BT /F 12 Tf 18 TL 50 750 Td ${shown} ET`),
    '<</Type/Font/Subtype/Type0/BaseFont/F/Encoding/Identity-H/DescendantFonts[6 0 R]/ToUnicode 7 0 R>>',
    '<</Type/Font/Subtype/CIDFontType2/BaseFont/F/CIDSystemInfo<</Registry(Adobe)/Ordering(Identity)/Supplement 0>>/FontDescriptor<</Type/FontDescriptor/FontName/F/Flags 4>>>>',
    stream('1 beginbfrange <0000> <ffff> <0000> endbfrange'),
  ];
  const numbered = objects.map((body, at) => `${at + 1} 0 obj\n${body}\nendobj\n`);
  // There is no cross-reference table, so no offsets have to be counted, and a reader must find
  // the objects by looking through the file.
  return Buffer.from(`%PDF-1.4\n${numbered.join('')}trailer\n<</Root 1 0 R>>`);
}

// The rows also fix what becomes of the text: line ends of a plain file stay, paragraphs of a Word
// file are parted by a line break, and radicals in a PDF turn into the usual characters. A line
// broken by the page's width is joined again, while the title above keeps its own line.
test.each([
  ['a.TXT', strToU8('甲\r\n乙'), '甲\r\n乙'],
  [
    'a.docx',
    zipSync({
      'word/document.xml': strToU8('<w:p><w:t>甲&amp;</w:t></w:p><w:p><w:t>乙</w:t></w:p>'),
    }),
    '甲&\n乙',
  ],
  ['a.pdf', await pdfSaying('Led the rewrite'), 'Led the rewrite'],
  [
    'b.pdf',
    printedPdf([
      '识字教学',
      '每天⽤⼗分钟做识字游戏，孩⼦们轮流当⼩⽼师，家⻓也来看，⽤⼾都说好，识字量平均从',
      '320 个提⾼到 610 个。',
    ]),
    '识字教学\n每天用十分钟做识字游戏，孩子们轮流当小老师，家长也来看，用户都说好，识字量平均从320 个提高到 610 个。',
  ],
])('%s is worked on for a while, and then its text is there', async (name, bytes, text) => {
  const sent = await upload(name, bytes);
  expect(sent.version).toMatchObject({ state: 'QUEUED', text: null });
  server.steer.passTime(PROCESSED_MS);
  expect((await client.getOperation('op', named(sent))).version).toMatchObject({
    state: 'READY',
    text,
  });
});

test('a document takes the name of its new file once that is ready, unless somebody has renamed it', async () => {
  const sent = await upload('五月.md', strToU8('甲'));
  const expected = named(sent);
  const document = async () => (await client.listDocumentVersions(expected)).document;
  // Gives the title before the upload, while the file is being worked on, and afterwards. Time
  // passes first so that the version before it is finished, and the revision is read anew because
  // earlier changes may have moved it.
  async function replaceWith(fileName: string, text: string): Promise<string[]> {
    server.steer.passTime(PROCESSED_MS);
    const { revision: expectedRevision, title } = await document();
    await client.uploadFile(EMPTY_BASE, {
      operationId: crypto.randomUUID(),
      documentId: expected.documentId,
      expectedRevision,
      fileName,
      file: new Blob([text]),
    });
    const meanwhile = (await document()).title;
    server.steer.passTime(PROCESSED_MS);
    return [title, meanwhile, (await document()).title];
  }

  // A file with nothing but a space never becomes ready, so its name isn't taken over.
  expect(await replaceWith('空.md', ' ')).toEqual(['五月.md', '五月.md', '五月.md']);
  expect(await replaceWith('六月.md', '乙')).toEqual(['五月.md', '五月.md', '六月.md']);
  const { revision: expectedRevision } = await document();
  await client.updateDocument(expected, { title: '我的笔记', expectedRevision });
  expect((await replaceWith('七月.md', '丙')).at(-1)).toBe('我的笔记');
});

test('two uploads at once under one id make one version', async () => {
  const pdf = await pdfSaying('Led the rewrite');
  // Both requests are under way before either reply is awaited, so the second can't rely on the
  // first being finished.
  const [one, other] = await Promise.all([upload('a.pdf', pdf), upload('a.pdf', pdf)]);
  expect(other.version.id).toBe(one.version.id);
});

test('a file of just 10 MiB is taken; without text it fails, and can be tried again or called off', async () => {
  // 10 × 1024 × 1024 bytes. They repeat the letters a zip file begins with, but hold no archive to
  // read text from.
  const { jobId, version } = await upload('A.DOCX', Buffer.alloc(10_485_760, 'PK'));
  const job = () => client.getJob(jobId ?? '', version.id);
  server.steer.passTime(PROCESSED_MS);
  expect(await job()).toMatchObject({ state: 'FAILED', errorCode: 'NO_TEXT' });
  // No time passes after the retry, so the second attempt is called off before it can fail like
  // the first.
  await client.retryJob(jobId ?? '');
  await client.cancelUpload('op');
  expect(await job()).toMatchObject({ state: 'CANCELED', attempts: 2 });
});

test('a fact is sent only for the passage and the project that are there, and is known until its base goes', async () => {
  const expected = named(await upload('a.md', strToU8('我做的😀')));
  server.steer.passTime(PROCESSED_MS);
  const [project] = (await client.getResumeProjects(resumeId)).projects;
  // Without changes this is a fact that is accepted. Each refusal below alters just what it is
  // about, so nothing else can be the cause.
  const confirm = (change: object) =>
    client.confirmPersonalFact(expected, {
      ...{
        operationId: 'fact',
        start: 0,
        end: 3,
        expectedExcerpt: '我做的',
        project: '甲',
        role: '乙',
      },
      ...{
        startedOn: '2024-03-01',
        endedOn: null,
        resumeId,
        resumeProjectId: project?.id,
        ...change,
      },
    });
  await expect(confirm({ resumeId: 'gone' })).rejects.toThrow('KNOWLEDGE_RESUME_PROJECT_CHANGED');
  await expect(confirm({ expectedExcerpt: '他做的' })).rejects.toThrow('KNOWLEDGE_EXCERPT_CHANGED');
  // The emoji takes two UTF-16 units, at 3 and 4. An end of 4 cuts it in half, and the excerpt is
  // refused although it equals that slice of the text.
  await expect(confirm({ end: 4, expectedExcerpt: '我做的\uD83D' })).rejects.toThrow(
    'KNOWLEDGE_EXCERPT_CHANGED',
  );

  const { kind: documentKind, ...source } = expected;
  const fact = {
    ...source,
    operationId: 'fact',
    action: 'FACT',
    documentKind,
    expectedRevision: null,
  } as const;
  const file = { ...fact, operationId: 'op', action: 'FILE', documentId: null, versionId: null };
  const outcomeOf = async (write: object) =>
    (await client.recoverOperation(write as ManagementReceipt)).outcome;
  // The refused attempts used this same operation id, and none of them may have left a trace under
  // it.
  await expect(outcomeOf(fact)).rejects.toThrow('KNOWLEDGE_OPERATION_UNKNOWN');
  await client.revokePersonalFact((await confirm({})).id);
  expect(await outcomeOf(fact)).toBe('REVOKED');
  await client.deleteBase(EMPTY_BASE);
  expect([await outcomeOf(fact), await outcomeOf(file)]).toEqual(['UNAVAILABLE', 'UNAVAILABLE']);
});

test('an interview begins only with bases that are the caller’s and have something to give', async () => {
  const form = {
    resumeId,
    position: '后端',
    round: '一面',
    positionCategory: 'tech',
    answerDepth: 'standard',
    answerTone: 'natural',
  };
  const statusWith = async (id: string) =>
    (
      await plain.send('POST /interviews', {
        ...form,
        knowledgeSelection: { protocolVersion: 1, baseIds: [id] },
      })
    ).status;
  // An id that belongs to no base gives 404, a base with nothing in it 409, and one with notes
  // 200.
  expect([
    await statusWith(resumeId),
    await statusWith(EMPTY_BASE),
    await statusWith(NOTES_BASE),
  ]).toEqual([404, 409, 200]);
});
