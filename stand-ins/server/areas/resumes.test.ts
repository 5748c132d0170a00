/*
 * Uploads small files built in memory to a running server and checks what is read from them.
 * Server, client and fake clock are shared by the tests; before each one the server is reset and
 * the client gets a new token. A reading moves on only with the fake clock, so the tests fetch a
 * record through a helper that first advances it. The PDFs and Word files hold just the parts that
 * a reader needs, or lack one on purpose.
 */
import { strToU8, zipSync } from 'fflate';
import { afterAll, beforeEach, expect, test } from 'vitest';
import type { Resume } from '#shared/resumes/resume';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { LOGIN } from '../seed';
import { startServer } from '../server';
import { TestClient } from '../test-client';
import { CHINESE_RESUME } from './resumes-seed';

const clock = new FakeClock();
const server = await startServer({ clock });
const client = new TestClient(server.url);
afterAll(() => server.close());
beforeEach(() => {
  server.steer.reset();
  client.token = server.steer.signIn(LOGIN.phone, 'a'.repeat(64)).token;
});

async function uploaded(fileName: string, bytes: Uint8Array | string): Promise<Resume> {
  const fileBase64 = Buffer.from(bytes).toString('base64');
  return client.ask('POST /resumes/upload', { fileName, fileBase64 });
}

async function onceRead({ id }: Resume): Promise<Resume> {
  // Must outlast both waits of an upload, 800 ms in the queue and 1700 ms of reading. The second
  // timer is set only when the first goes off, so one advance has to run both.
  await clock.advance(3000);
  return client.ask(`GET /resumes/${id}`);
}

/** With a font that isn't in the file, as many programs print Chinese. */
function pdfSaying(text: string, encoding: string, trailer = ''): string {
  // Node writes UTF-16 with the low byte first and the PDF encodings want the high one first,
  // hence the swap: "陈" is U+9648, comes out as 48 96 and is written as "9648".
  const codes = (line: string) => Buffer.from(line, 'utf16le').swap16().toString('hex');
  const shown = text.split('\n').map((line) => `<${codes(line)}> Tj 0 -20 Td`);
  // The first line stands at a height of 700, and each Td moves the next one 20 lower.
  const content = `BT /F 10 Tf 0 700 Td ${shown.join(' ')} ET`;
  const system = '/CIDSystemInfo<</Registry(Adobe)/Ordering(GB1)/Supplement 4>>';
  const look = '/FontDescriptor<</Type/FontDescriptor/FontName/STSong-Light/Flags 6>>';
  const font = `<</Type/Font/Subtype/CIDFontType0/BaseFont/STSong-Light${system}${look}>>`;
  // There is no cross-reference table, so a reader has to find the objects by their "1 0 obj"
  // marks. The content is plain ASCII, which makes its length in characters the length in bytes
  // that the stream has to state.
  return `%PDF-1.4
1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj
2 0 obj <</Type/Pages/Kids[3 0 R]/Count 1>> endobj
3 0 obj <</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Font<</F 5 0 R>>>>>> endobj
4 0 obj <</Length ${content.length}>>stream\n${content}\nendstream endobj
5 0 obj <</Type/Font/Subtype/Type0/BaseFont/STSong-Light/Encoding/${encoding}/DescendantFonts[${font}]>> endobj
trailer <</Root 1 0 R${trailer}>>`;
}

const wordFile = (name: string, body: string) => zipSync({ [name]: strToU8(body) });
/**
 * Goes into the trailer, where an Encrypt entry declares the PDF to be encrypted.
 */
const LOCK = '/Encrypt<</Filter/Standard/V 1/R 2/P 0/O()/U()>>';

test('a Word file is read with its tables, and without the place of its photo', async () => {
  const cells = ['工作经历', '2019.03-至今', '宏远机械', '出纳'].map(
    (text) => `<w:tc><w:p><w:t>${text}</w:t></w:p></w:tc>`,
  );
  // The offsets are text in the XML, too, but not within a w:t. A reader that merely dropped the
  // tags would put "5257800" in front of the name.
  const photo = '<wp:posOffset>5257800</wp:posOffset><wp:posOffset>-114300</wp:posOffset>';
  const body = `<w:p><w:t>求职意向：会计</w:t></w:p><w:p>${photo}<w:t>陈静</w:t></w:p><w:tr>${cells.join('')}</w:tr>`;
  const word = wordFile('word/document.xml', body);
  expect(await onceRead(await uploaded('a.docx', word))).toMatchObject({
    parseStatus: 'COMPLETED',
    parsedData: { basic: { name: '陈静' }, experience: [{ company: '宏远机械', title: '出纳' }] },
  });
});

test('a full line goes on in the next one of a PDF, and is a paragraph of a Word file', async () => {
  // Four characters fifteen times make a line of 60, long enough to count as full. The PDF
  // therefore joins the next line to it without a break, while Word keeps two paragraphs.
  const duties = ['负责病房'.repeat(15), '带教新人'];
  const lines = ['工作经历', '2019.03-至今 仁和医院 护士长', ...duties, '第 1 页'];
  // The page number is left out here, as only the PDF has one. The expected description shows that
  // it is dropped there.
  const paragraphs = lines.slice(0, -1).map((line) => `<w:p><w:t>${line}</w:t></w:p>`);
  const printed = await onceRead(
    await uploaded('a.pdf', pdfSaying(lines.join('\n'), 'UniGB-UCS2-H')),
  );
  const written = await onceRead(
    await uploaded('A.DOCX', wordFile('word/document.xml', paragraphs.join(''))),
  );
  const described = [printed, written].map((one) => one.parsedData?.experience?.[0]?.description);
  expect(described).toEqual([duties.join(''), duties.join('\n')]);
});

test('a heading in slanted letters is a line of its own in a PDF', async () => {
  const lines = ['陈静 江州市东湖区', '工作经历', '2019.03-至今 仁和医院 护士长'].join('\n');
  // Only the first Td is replaced, the one before the heading. Tm sets the position outright, at
  // 680 as the Td would have, with a slant of .25. The next Td counts from there and along the
  // slant, so the last line begins at 75, 660.
  const slanted = pdfSaying(lines, 'UniGB-UCS2-H').replace('0 -20 Td', '1 0 .25 1 80 680 Tm');
  const { parsedData } = await onceRead(await uploaded('a.pdf', slanted));
  expect(parsedData?.experience?.[0]?.company).toBe('仁和医院');
});

test('a column of a Word table keeps its paragraphs to itself', async () => {
  const career = [
    '2019.03-至今 育英小学 语文教师',
    '带毕业班',
    '2014.09-2019.02 实验小学 语文教师',
  ];
  // One row with three cells side by side. The lines of the last one must not mix with those of
  // its neighbours, or the two jobs would lose their order.
  const cells = [['技能', '板书'], ['工作经历'], career].map(
    (cell) => `<w:tc>${cell.map((line) => `<w:p><w:t>${line}</w:t></w:p>`).join('')}</w:tc>`,
  );
  const word = wordFile('word/document.xml', `<w:tr>${cells.join('')}</w:tr>`);
  const { parsedData } = await onceRead(await uploaded('a.docx', word));
  expect(parsedData?.experience?.map(({ company }) => company)).toEqual(['育英小学', '实验小学']);
});

// Both encodings give these characters the same two bytes, so the codes in the file stay as they
// are and only the name of the encoding changes.
test.each(['UniGB-UCS2-H', 'UniGB-UTF16-H'])('a PDF in %s is read', async (encoding) => {
  const read = await onceRead(await uploaded('a.pdf', pdfSaying('陈静', encoding)));
  expect(read.parsedData?.basic?.name).toBe('陈静');
});

// Each file passes the check of its first bytes and then yields an empty text. Under Identity-H
// the codes are mere glyph numbers, and the file has no table that leads from them to letters.
test.each([
  ['scan.pdf', pdfSaying('', 'UniGB-UCS2-H')],
  ['with codes that nobody knows.pdf', pdfSaying('陈静', 'Identity-H')],
  ['picture.docx', wordFile('word/document.xml', '<w:p><w:drawing/></w:p>')],
  ['picture.png', Buffer.from('89504e47', 'hex')],
])('%s is read as the sample', async (name, bytes) => {
  expect((await onceRead(await uploaded(name, bytes))).parsedData).toEqual(CHINESE_RESUME);
});

// The cuts leave the first bytes intact, so the upload is accepted and only the reading fails. A
// zip has its directory at the end, which 40 bytes don't reach.
test.each([
  ['broken.pdf', pdfSaying('陈静', 'UniGB-UCS2-H').slice(0, 300)],
  ['locked.pdf', pdfSaying('陈静', 'UniGB-UCS2-H', LOCK)],
  ['broken.docx', wordFile('word/document.xml', '陈静').slice(0, 40)],
  ['without its text.docx', wordFile('word/styles.xml', '陈静')],
])('%s can’t be read, at a second try neither', async (name, bytes) => {
  const resume = await onceRead(await uploaded(name, bytes));
  expect(resume.parseStatus).toBe('FAILED');
  await client.ask(`POST /resumes/${resume.id}/reparse`);
  expect((await onceRead(resume)).parseStatus).toBe('FAILED');
});

test('what somebody has corrected outlives another reading', async () => {
  const resume = await onceRead(await uploaded('a.pdf', pdfSaying('陈静', 'UniGB-UCS2-H')));
  // The file still says "陈静", so the other name can only come from the correction.
  const parsedData = { basic: { name: '林知秋' } };
  await client.ask(`PUT /resumes/${resume.id}/parsed`, { parsedData });
  await client.ask(`POST /resumes/${resume.id}/reparse`);
  expect(await onceRead(resume)).toMatchObject({ parseStatus: 'COMPLETED', parsedData });
});
