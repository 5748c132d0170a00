import { expect, test } from 'vitest';
import { createApiCore } from './api-core';
import type { CoreCall } from './transport';

/** A client of another kind, whose server gives this reply. */
function clientOf(reply: unknown) {
  const calls: CoreCall[] = [];
  const answer = async (call: CoreCall): Promise<never> => {
    calls.push(call);
    return reply as never;
  };
  return { core: createApiCore({ request: answer, binary: answer, stream: answer }), calls };
}

const streamOf = (...pieces: string[]): ReadableStream<Uint8Array> => {
  // Cut up byte by byte, as a bad line would: characters and events fall apart in the middle.
  const bytes = new TextEncoder().encode(pieces.join(''));
  return new ReadableStream({
    start(controller) {
      for (const byte of bytes) controller.enqueue(Uint8Array.of(byte));
      controller.close();
    },
  });
};

test.each([
  {
    stream: ['data: {"chunk":"先说"}\r\n', 'data: {broken\n: hello\n', 'data:{"chunk":"结论"}'],
    heard: ['先说', '结论'],
    outcome: 'eof',
  },
  {
    stream: ['data: {"chunk":"好"}\n', 'data: {"isEnd":true}\n', 'data: {"chunk":"晚了"}\n'],
    heard: ['好'],
    outcome: 'end',
  },
  {
    stream: ['data: {"isEnd":true,"errorCode":"ANSWER_DUPLICATE","message":"已回答"}\n'],
    heard: [],
    outcome: 'AnswerStoppedError: 已回答',
  },
])('an answer is heard as it is written, until $outcome', async ({ stream, heard, outcome }) => {
  const { core } = clientOf(streamOf(...stream));
  const chunks: string[] = [];

  const end = await core.generateAnswer({}, (chunk) => chunks.push(chunk)).catch(String);

  expect([chunks, end]).toEqual([heard, outcome]);
});

const base = {
  id: 'b1',
  name: '项目',
  revision: 0,
  enabled: true,
  createdAt: '2026-01-05T09:30:00.000Z',
  updatedAt: '2026-01-05T09:30:00.000Z',
};

test('a write whose answer can’t be read asks for a look, not for a second try', async () => {
  expect(await clientOf(base).core.createKnowledgeBase({})).toEqual(base);

  const { updatedAt: _missing, ...incomplete } = base;
  await expect(clientOf(incomplete).core.createKnowledgeBase({})).rejects.toMatchObject({
    status: 201,
    message: '提交响应无法确认，请查询原操作状态',
  });
});

test('a new version of a file travels as a form, with the revision that it replaces', async () => {
  const { core, calls } = clientOf(undefined);
  const file = new Blob(['x'], { type: 'text/plain' });

  await core
    .uploadKnowledgeFile('b1', { file, fileName: '经历.txt', operationId: 'o1', documentId: 'd1' })
    .catch(() => {});

  expect(calls).toMatchObject([
    {
      path: '/knowledge/bases/b1/files',
      form: { file: { file, fileName: '经历.txt' }, operationId: 'o1', expectedRevision: '0' },
    },
  ]);
});

test('events that the schema doesn’t know cause no request', async () => {
  const { core, calls } = clientOf({});
  const events = [{ name: 'interview.transcript', at: 1, props: {} }];

  expect(
    await core.sendProductEvents({ platform: 'win32', appVersion: '1.2.3', events }),
  ).toBeNull();
  expect(calls).toEqual([]);
});
