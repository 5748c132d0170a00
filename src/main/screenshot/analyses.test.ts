/*
 * Drives `Analyses` with real temporary files, a fake clock and a server whose reply the test
 * writes piece by piece. `analysis()` starts one upload at once and returns the handles: `say`
 * sends bytes of the reply, `sent` holds the requests, and `told` what the floating window heard.
 * `outcome` closes the reply, waits for the upload to finish and checks that the picture's file is
 * gone. A test therefore says everything first and asks for the outcome last, or waits on `sent`
 * or `told` to act in the middle.
 */
import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { bearer, Connection } from '#shared/api/connection';
import { t } from '#shared/text/i18n';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { newCue } from '../../../stand-ins/server/steering';
import { Analyses } from './analyses';

// With `spy`, the real functions keep working, and a single test can make one `readFile` fail.
vi.mock('node:fs/promises', { spy: true });

beforeEach(() => {
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
});

/**
 * The newline matters: a record counts only once its line is complete.
 */
const line = (record: object): string => `data: ${JSON.stringify(record)}\n`;
const piece = (chunk: string) => ({ type: 'answer', data: { chunk } });

/** One picture on its way, with a server whose reply the test writes. */
function analysis({
  status = 200,
  knowledge = false,
  hasWindow = true,
  picture = 'picture',
  arrival = Promise.resolve(),
} = {}) {
  const folder = mkdtempSync(join(tmpdir(), 'analysis-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const tempPath = join(folder, 'picture.jpg');
  writeFileSync(tempPath, picture);

  // Up to 99 pieces pass to the readable side before anybody reads, so a test can write ahead of
  // the upload.
  const body = new TransformStream<Uint8Array>({}, {}, { highWaterMark: 99 });
  const writer = body.writable.getWriter();
  const sent: RequestInit[] = [];
  const told: [string, object][] = [];
  const clock = new FakeClock();
  // Looked up through `isCurrent` on each check, so a test can end the interview by changing it
  // while the upload runs.
  const interview = { isOver: false };
  const uploadKnowledgeScreenshot = vi.fn(async (_id: string, _image: Uint8Array) => {});
  const analyses = new Analyses({
    server: (token) =>
      new Connection({
        base: '',
        clock,
        headers: bearer(token),
        async fetch(_url, request) {
          // Recorded before the wait for `arrival`, so a test can see that the request is out
          // while its reply is still held back.
          sent.push(request);
          await arrival;
          return new Response(body.readable, { status });
        },
      }),
    uploadKnowledgeScreenshot,
    hasFloatingWindow: () => hasWindow,
    notify: (name, ...[event]) => {
      // The request id moves into the label, as in 'r chunk', which lets the expected lists show
      // whose event it was and in what order.
      const { requestId, ...rest } = event as { requestId: string };
      told.push([`${requestId} ${name.replace('screenshot:', '')}`, rest]);
    },
  });
  // Not awaited here: the test goes on while the upload runs, and `outcome` waits for it.
  const ended = analyses.uploadAndAnalyze(
    'r',
    { tempPath, thumbnailBase64: btoa('thumbnail') },
    { token: 'token', interviewId: 'interview', knowledge, isCurrent: () => !interview.isOver },
  );
  // Writing fails once the stream has been broken off or cancelled. Some tests do just that, so
  // the rejection is swallowed.
  const say = (text: string | Uint8Array) => void writer.write(Buffer.from(text)).catch(() => {});
  return {
    ...{ analyses, clock, interview, sent, told, uploadKnowledgeScreenshot, say, tempPath },
    breakOff: () => writer.abort(new Error('reset')),
    /** Ends the reply, and gives all that the floating window was told. */
    async outcome() {
      writer.close().catch(() => {});
      await ended;
      expect(existsSync(tempPath)).toBe(false);
      return told;
    },
  };
}

test('uploads picture, thumbnail and interview, and keeps no file while the answer streams', async () => {
  const { sent, tempPath, outcome } = analysis();
  await vi.waitUntil(() => sent.length > 0);
  // The reply has not even begun to carry text, yet the file must be gone, since it is removed
  // right after reading.
  expect(existsSync(tempPath)).toBe(false);
  const parts = sent
    .flatMap(({ body }) => [...(body as FormData)])
    .map(async ([name, part]) =>
      typeof part === 'string' ? [name, part] : [name, part.name, part.type, await part.text()],
    );
  expect(await Promise.all(parts)).toEqual([
    ['image', 'screenshot.jpg', 'image/jpeg', 'picture'],
    ['thumbnail', 'thumbnail.jpg', 'image/jpeg', 'thumbnail'],
    ['interviewId', 'interview'],
  ]);
  expect(sent[0]?.headers).toEqual({ Authorization: 'Bearer token' });
  await outcome();
});

test('a picture that a virus scanner has open is uploaded once it lets go', async () => {
  const onWindows = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  onTestFinished(() => onWindows.mockRestore());
  // Only the first read fails, with the code of a file in use. The next one reaches the real file,
  // so the picture's text below proves that reading was tried again.
  vi.mocked(readFile).mockRejectedValueOnce(Object.assign(new Error(), { code: 'EBUSY' }));
  const { say, sent, outcome } = analysis();
  say(line({ type: 'done', qaId: 'qa' }));
  expect(await outcome()).toEqual([['r done', { qaId: 'qa' }]]);
  const [image] = sent.map(({ body }) => (body as FormData).get('image') as File);
  expect(await image?.text()).toBe('picture');
});

test('passes every record on, whole, and ends once', async () => {
  const { say, outcome } = analysis();
  const question = { type: 'question-identified', data: { questionText: '反转链表' } };
  const stream = [
    line(question),
    line({ ...piece('三个指针'), requestId: 'another' }),
    line({ type: 'done', qaId: 'qa' }),
    line({ type: 'error', message: 'late' }),
    line(piece('即可')),
  ].join('');
  // Sent byte by byte, so that each Chinese character, three bytes in UTF-8, arrives in parts, as
  // does every line. The foreign `requestId` must give way to 'r'. After 'done' the late error is
  // dropped, while a late piece still goes through.
  for (const byte of Buffer.from(stream)) say(Uint8Array.of(byte));
  expect(await outcome()).toEqual([
    ['r chunk', question],
    ['r chunk', piece('三个指针')],
    ['r done', { qaId: 'qa' }],
    ['r chunk', piece('即可')],
  ]);
});

test('a stream that runs out ends its row, and what is no whole record is passed over', async () => {
  const { say, outcome } = analysis();
  // Four things are passed over: a line without the blank after `data:`, broken JSON, a `null`,
  // and a last line without its newline. Were that last one taken, the end would be an error. As
  // one record did come before, the end of the body counts as 'done', without a `qaId`.
  say(`${line(piece('先'))}data:{"type":"x"}\ndata: {oops\ndata: null\ndata: {"type":"error"}`);
  expect(await outcome()).toEqual([
    ['r chunk', piece('先')],
    ['r done', {}],
  ]);
});

const blocked = { code: 'CONTENT_BLOCKED', userFacing: true };

// The first row holds no record at all, so the end of the body is an error and not 'done'. The
// others show where the message comes from: the record's own text first, then a fixed one, which
// for blocked content is a translated text.
test.each([
  ['<h1>请登录</h1>\n', 'error', { message: 'no analysis in the reply' }],
  [line({ type: 'error' }), 'error', { message: 'unknown error' }],
  [line({ type: 'error', message: '模型繁忙' }), 'error', { message: '模型繁忙' }],
  [
    line({ type: 'error', errorCode: 'CONTENT_BLOCKED' }),
    'error',
    { message: t('system.answer.contentBlocked'), ...blocked },
  ],
])('the stream %j ends as %s', async (stream, end, event) => {
  const { say, outcome } = analysis();
  say(stream);
  expect(await outcome()).toEqual([[`r ${end}`, event]]);
});

// Statuses from 400 to 499 are the user's to see, 500 is not. In these rows the server's message
// is used only where an `errorCode` comes with it: 'bad' alone gives way to the fallback text. A
// body that is no JSON still gets a message, from its status.
test.each([
  [429, '<html>', { message: t('common.serverError.rateLimited'), userFacing: true }],
  [500, '{}', { message: t('common.serverError.fallback'), userFacing: false }],
  [400, '{"message":"bad"}', { message: t('common.serverError.fallback'), userFacing: true }],
  [413, '{"message":"图片过大","errorCode":"BIG"}', { message: '图片过大', userFacing: true }],
  [400, '{"message":"不合规","errorCode":"CONTENT_BLOCKED"}', { message: '不合规', ...blocked }],
])('the status %i with %s is told', async (status, body, event) => {
  const { say, outcome } = analysis({ status });
  say(body);
  expect(await outcome()).toEqual([['r error', event]]);
});

test('a refusal without end is not read to its end', async () => {
  const { say, told } = analysis({ status: 502 });
  // One character more than the 8192 after which reading stops. The reply is never closed here, so
  // the error can be told only if the reader gives up by itself.
  say('x'.repeat(8193));
  await vi.waitUntil(() => told.length === 1);
});

test('a large picture has time to arrive on a slow line, and its answer as long as words come', async () => {
  const arrival = newCue();
  const { clock, say, sent, told, outcome } = analysis({
    picture: 'x'.repeat(3_000_000),
    arrival: arrival.given,
  });
  await vi.waitUntil(() => sent.length > 0);
  // 200 seconds pass before any reply, more than the two minutes of silence that end an answer
  // already under way. For three million bytes the wait must be longer.
  await clock.advance(200_000);
  arrival.give();
  for (const words of [1, 2, 3]) {
    say(line(piece('词')));
    // The piece has to be read before the clock moves, or its arrival would not count. Three
    // pauses of 100 seconds make 300 in all, yet each stays below the limit of 120.
    await vi.waitUntil(() => told.length === words);
    await clock.advance(100_000);
  }
  say(line({ type: 'done', qaId: 'qa' }));
  expect((await outcome()).at(-1)).toEqual(['r done', { qaId: 'qa' }]);
});

type Analysis = ReturnType<typeof analysis>;

// Each row interrupts after the first piece and lists what may follow it. A broken or silent
// connection is told as an error; after an abort or the end of the interview nothing more is
// heard, not even the second piece.
test.each<[string, (running: Analysis) => unknown, string[]]>([
  ['the connection breaks', ({ breakOff }) => breakOff(), ['r error']],
  ['nothing comes for two minutes', ({ clock }) => clock.advance(120_000), ['r error']],
  ['all are aborted', ({ analyses }) => analyses.abortAll(), []],
  ['the interview ends', ({ interview }) => Object.assign(interview, { isOver: true }), []],
])('when %s in the middle of the answer', async (_what, happen, after) => {
  const running = analysis();
  running.say(line(piece('先')));
  await vi.waitUntil(() => running.told.length === 1);
  await happen(running);
  running.say(line(piece('后')));
  // The first entry is the piece told before the interruption, so it is cut off.
  expect((await running.outcome()).slice(1).map(([name]) => name)).toEqual(after);
});

test('nothing is uploaded that nobody waits for', async () => {
  const late = analysis();
  // Still in time: the upload has only begun to read its file, and asks whether it is wanted after
  // that. `outcome` also checks that the file goes even when nothing is sent.
  late.interview.isOver = true;
  for (const { outcome, sent } of [late, analysis({ hasWindow: false })]) {
    expect([await outcome(), sent]).toEqual([[], []]);
  }
});

test('with knowledge, the picture becomes an operation, and only a refusal is told', async () => {
  const withKnowledge = () => analysis({ knowledge: true });
  const [accepted, unknown, refused] = [withKnowledge(), withKnowledge(), withKnowledge()];
  const lost = new Error('KNOWLEDGE_SCREENSHOT_RECOVERY_REQUIRED');
  // The mocks can be set after the start, because the knowledge upload is called only once the
  // file has been read.
  unknown.uploadKnowledgeScreenshot.mockRejectedValue(lost);
  refused.uploadKnowledgeScreenshot.mockRejectedValue(new Error('KNOWLEDGE_UPLOAD_INVALID'));
  expect([await accepted.outcome(), accepted.sent]).toEqual([[], []]);
  expect(accepted.uploadKnowledgeScreenshot.mock.calls).toEqual([['r', Buffer.from('picture')]]);
  // For this error the picture may have arrived all the same, so the row gets no failure. The
  // other error is certain and is told with its own text.
  expect(await unknown.outcome()).toEqual([]);
  expect(await refused.outcome()).toEqual([['r error', { message: 'KNOWLEDGE_UPLOAD_INVALID' }]]);
});
