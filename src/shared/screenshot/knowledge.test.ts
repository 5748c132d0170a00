import { describe, expect, test } from 'vitest';
import { readRecoverySnapshot } from '#shared/knowledge/answers/recovery';
import {
  envelope,
  playedServer,
  refusal,
  streamOf,
} from '#shared/knowledge/answers/testing/played-server';
import {
  event,
  INTERVIEW,
  id,
  OPERATION,
  proof,
  qa,
  status,
  TIME,
} from '#shared/knowledge/answers/testing/records';
import { KnowledgeScreenshotClient } from './knowledge-client';
import { retainScreenshotPreview, screenshotThumbnail } from './knowledge-preview';
import { parseKnowledgeScreenshotResolution } from './knowledge-protocol';
import {
  applyKnowledgeScreenshotUpdate,
  type KnowledgeScreenshotViewState,
} from './knowledge-state';

const ANSWER_OPERATION = id(2);
const head = { protocolVersion: 1, interviewId: INTERVIEW, operationId: OPERATION };
const question = (n: number, text = '问') => ({ id: `q${n}`, text, type: 'other' });
const recognition = (...questions: object[]) => ({
  status: 'QUESTIONS',
  questions,
  requiresSelection: questions.length > 1,
});
const unread = { recognition: null, selectedQuestion: null };
const closing = { ...head, state: 'CANCELED', unacceptedCancellation: proof('SCREENSHOT_UPLOAD') };

const screenshot = (more: object = {}) => ({
  ...head,
  id: id(3),
  answerOperationId: ANSWER_OPERATION,
  state: 'READY',
  expiresAt: TIME,
  recognition: recognition(question(1)),
  selectedQuestion: question(1),
  answer: null,
  ...more,
});

const answer = (state = 'COMPLETED', more: object = {}) =>
  status(state, {
    operationId: ANSWER_OPERATION,
    ...(state === 'COMPLETED' && { qa: qa({ sourceType: 'screenshot', ...more }) }),
  });

test.each([
  screenshot({ answerOperationId: OPERATION }),
  screenshot({ selectedQuestion: question(1, '别的') }),
  screenshot({ state: 'AWAITING_SELECTION' }),
  screenshot({ state: 'PREPARING', selectedQuestion: null }),
  screenshot({ recognition: recognition(question(1), question(1)) }),
  screenshot({ recognition: { ...recognition(question(1)), requiresSelection: true } }),
  screenshot({
    recognition: recognition(question(1), ...[2, 3, 4].map((n) => question(n, '长'.repeat(2000)))),
  }),
  screenshot({ answer: answer('COMPLETED', { sourceType: 'voice' }) }),
  { ...closing, more: 1 },
])('a record that can’t be true is refused (%#)', (raw) => {
  expect(() => parseKnowledgeScreenshotResolution(raw, INTERVIEW, OPERATION)).toThrow(
    'KNOWLEDGE_SCREENSHOT_PROTOCOL_INVALID',
  );
});

test('in a recovery, the answer says how a screenshot stands, or else its own state', () => {
  const results = [
    closing,
    screenshot(),
    screenshot({ ...unread, state: 'EXPIRED' }),
    screenshot({ ...unread, state: 'EXPIRED', answer: answer() }),
  ];
  expect(
    results.map((raw) => readRecoverySnapshot(raw, 'screenshot', INTERVIEW, OPERATION).phase),
  ).toEqual(['CANCELED', 'RECOVERABLE', 'FAILED', 'COMPLETED']);
});

describe('the client', () => {
  const clientOf = (...replies: Response[]) =>
    new KnowledgeScreenshotClient(playedServer(...replies).options);
  const deaf = { onAccepted() {}, onDelta() {} };
  const ofAnswer = (type: string, more = {}) =>
    event(type, { operationId: ANSWER_OPERATION, ...more });

  test('generates nothing for a screenshot that has its answer', async () => {
    const client = clientOf(envelope(screenshot({ answer: answer() })));
    expect(await client.generate(OPERATION, deaf)).toEqual(answer());
  });

  test.each([
    ['KNOWLEDGE_RECOVERY_REQUIRED', []],
    ['KNOWLEDGE_RECOVERY_REQUIRED', [ofAnswer('delta', { sequence: 2, text: '甲' })]],
    [
      'KNOWLEDGE_PROTOCOL_INVALID',
      [ofAnswer('state', { status: answer('COMPLETED', { questionText: '别的' }) })],
    ],
  ])('fails with %s for a wrong stream, and keeps the operation (%#)', async (code, rest) => {
    const client = clientOf(envelope(screenshot()), streamOf(ofAnswer('accepted'), ...rest));
    await expect(client.generate(OPERATION, deaf)).rejects.toThrow(code);
    expect(client.pendingOperationIds()).toEqual([OPERATION]);
  });

  test('uploads an id once, and does not believe that it never arrived after seeing it there', async () => {
    const client = clientOf(envelope(screenshot()), refusal(404), envelope(closing));
    const upload = () => client.upload(OPERATION, new Blob(['picture']));
    await upload();
    await expect(upload()).rejects.toThrow('KNOWLEDGE_UPLOAD_INVALID');
    await expect(client.recover(OPERATION)).rejects.toThrow('KNOWLEDGE_CANCELLATION_INVALID');
  });

  test('gives a large picture the time that a slow line needs', async () => {
    const { options, clock, sent } = playedServer();
    const upload = new KnowledgeScreenshotClient(options).upload(
      OPERATION,
      new Blob([new Uint8Array(5_242_880)]),
    );
    const end = expect(upload).rejects.toThrow('KNOWLEDGE_ABORTED');
    await clock.advance(220_000);
    expect(sent[0]?.init.signal?.aborted).toBe(false);
    await clock.advance(10_000);
    await end;
  });

  test('leaves alone what it has seen on the server, though a look finds nothing for a moment', async () => {
    const client = clientOf(envelope(screenshot()), refusal(404), refusal(404), envelope(closing));
    await client.upload(OPERATION, new Blob(['picture']));
    await expect(client.recover(OPERATION)).rejects.toThrow('KNOWLEDGE_NOT_FOUND');
  });
});

describe('the view', () => {
  const told = (result: object) => ({ phase: 'STATE', result });
  const piece = { phase: 'DELTA', text: '甲' };
  const viewAfter = (...steps: object[]) =>
    steps.reduce<KnowledgeScreenshotViewState | undefined>(
      (view, step, at) =>
        applyKnowledgeScreenshotUpdate(view, { ...head, revision: at + 1, ...step }, INTERVIEW),
      undefined,
    );

  test.each([
    ['RECOVERABLE', '甲', [piece, { phase: 'RECOVERABLE' }]],
    ['RECOVERABLE', '甲', [piece, told({ ...answer('DISPATCHED'), leaseExpired: true })]],
    ['ANSWERING', '甲', [piece, { ...piece, revision: 2 }, { ...piece, interviewId: id(4) }]],
    ['COMPLETED', '', [piece, told(answer()), piece, { phase: 'RECOVERABLE' }]],
  ])('is %s with the text "%s" (%#)', (phase, provisionalText, steps) => {
    expect(viewAfter(told(screenshot()), ...steps)).toMatchObject({ phase, provisionalText });
  });

  test.each([
    ['EVENT_INVALID', [piece]],
    ['RECOVERY_REQUIRED', [told(answer())]],
    ['IDENTITY_CONFLICT', [told(screenshot()), told(closing)]],
    ['IDENTITY_CONFLICT', [told(screenshot()), told(screenshot({ id: id(4) }))]],
    ['ANSWER_CONFLICT', [told(screenshot({ answer: answer() })), told(screenshot())]],
  ])('refuses with %s what does not fit what it knows (%#)', (code, steps) => {
    expect(() => viewAfter(...steps)).toThrow(`KNOWLEDGE_SCREENSHOT_${code}`);
  });
});

test('previews are JPEGs only, and the oldest make room', () => {
  expect(['/9j/AA==', 'iVBORw0K', '/9j/"><a'].map(screenshotThumbnail)).toEqual([
    'data:image/jpeg;base64,/9j/AA==',
    undefined,
    undefined,
  ]);
  const keptOf = (ids: string, image: string) =>
    [
      ...[...ids]
        .reduce((kept, one) => retainScreenshotPreview(kept, one, image), new Map())
        .keys(),
    ].join('');
  expect(keptOf('abcdefghai', 'small')).toBe('cdefghai');
  expect(keptOf('abcde', 'x'.repeat(1024 * 1024))).toBe('bcde');
});
