/*
 * Sends calls through a `Connection` whose `fetch` keeps the request and answers with a body that
 * the test writes itself, on a clock that the test moves. The tests look at both ends: what the
 * caller gets, as data, records or a kind of failure, and what became of the request, often by
 * whether its signal was aborted. Each test or row makes a server of its own, since a body can be
 * read only once.
 */
import { describe, expect, test } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { type Call, get, post } from './call';
import { Connection } from './connection';
import { dataRecords } from './event-stream';
import type { ApiFailure } from './failure';
import { NO_TIME_LIMIT } from './time-limits';

/** A server that answers with this status at once, and writes its body when it is told to. */
function serverWith(status = 200) {
  const clock = new FakeClock();
  const requests: (RequestInit & { url: string })[] = [];
  let writer: ReadableStreamDefaultController<Uint8Array>;
  const body = new ReadableStream<Uint8Array>({
    start(given) {
      // `start` runs inside the stream's constructor, so the writer is there before anybody can
      // write.
      writer = given;
    },
  });
  const connection = new Connection({
    base: 'https://quorvel.example/api/v1/',
    clock,
    headers: { Authorization: 'Bearer t' },
    async fetch(url, init) {
      requests.push({ url, ...init });
      return new Response(body, { status });
    },
  });
  const write = (text: string): void => writer.enqueue(new TextEncoder().encode(text));
  return {
    clock,
    connection,
    requests,
    write,
    cut: () => writer.error(new TypeError('terminated')),
    /** Byte by byte, as a bad line would: characters and events fall apart in the middle. */
    answer(text: string, ...more: number[]) {
      // `more` goes in unencoded, for bytes that no text would give.
      for (const byte of [...new TextEncoder().encode(text), ...more])
        writer.enqueue(Uint8Array.of(byte));
      writer.close();
      return connection;
    },
  };
}

async function all<Item>(items: AsyncIterable<Item>): Promise<Item[]> {
  const list: Item[] = [];
  for await (const item of items) list.push(item);
  return list;
}

const kindOf = (work: Promise<unknown>): Promise<string> =>
  work.then(
    () => 'answered',
    (failure: ApiFailure) => failure.kind,
  );

test('a call goes past every cache, without cookies, and gives the data of its envelope', async () => {
  const server = serverWith();
  const call = post('/search', { a: 1 }, { query: { q: '简 &', page: undefined } });

  expect(await server.answer('{"code":0,"data":"好"}').send(call)).toBe('好');
  expect(server.requests).toMatchObject([
    {
      url: 'https://quorvel.example/api/v1/search?q=%E7%AE%80%20%26',
      headers: { Authorization: 'Bearer t', 'Content-Type': 'application/json' },
      body: '{"a":1}',
      cache: 'no-store',
      credentials: 'omit',
    },
  ]);
  // A minute is enough to run into the default time limit, as the first `timeout` row below shows,
  // so a finished call must have cleared its timer.
  await server.clock.advance(60_000);
  expect(server.requests[0]?.signal?.aborted).toBe(false);
});

const ours = {
  message: '服务暂时出了点问题，请稍后再试；一直不行可以在「意见反馈」里告诉我们',
  messageIsFallback: true,
};

// The message with Chinese words for people is kept. English alone, an HTML page and a blank body
// give our own wording, and an empty 429 has one for itself.
test.each([
  [
    409,
    '{"message":"简历 not found","errorCode":"GONE","activeMode":"LIVE","data":7}',
    { message: '简历 not found', errorCode: 'GONE', activeMode: 'LIVE', data: 7 },
  ],
  [500, '{"message":"null pointer","activeMode":"OTHER"}', { ...ours, activeMode: undefined }],
  [502, '<h1>错误</h1>', ours],
  [404, 'default backend - 404', { ...ours, isPage: true }],
  [404, ' ', { ...ours, isPage: false }],
  [429, '', { message: '操作较频繁，请稍后再试。', messageIsFallback: true, rateLimited: true }],
])('people and programs understand a %i with %s', async (status, body, failure) => {
  const reply = serverWith(status).answer(body).send(get('/resumes'));

  await expect(reply).rejects.toMatchObject({ kind: 'status', status, ...failure });
});

describe('a body that is under way', () => {
  type Server = ReturnType<typeof serverWith>;
  // A byte every 900 ms keeps the idle limit of 1000 from striking, yet 3 * 900 + 300 reaches the
  // whole limit of 3000. Advancing by 0 lets the reader take the byte and begin its next wait.
  async function trickle(server: Server): Promise<void> {
    for (let second = 0; second < 3; second++) {
      await server.clock.advance(900);
      server.write(' ');
      await server.clock.advance(0);
    }
    await server.clock.advance(300);
  }

  // In the `too-large` row `先说` is two characters but six bytes, one more than `maxBytes` allows.
  test.each<[string, Partial<Call>, (server: Server, caller: AbortController) => unknown]>([
    ['timeout', {}, ({ clock }) => clock.advance(60_000)],
    ['timeout', { timeoutMs: 3000, idleMs: 1000 }, trickle],
    ['idle', { timeoutMs: NO_TIME_LIMIT, idleMs: 1000 }, ({ clock }) => clock.advance(1000)],
    ['too-large', { maxBytes: 5 }, ({ write }) => write('先说')],
    ['aborted', {}, (_server, caller) => caller.abort()],
    ['network', {}, ({ cut }) => cut()],
  ])('fails as %s under %j, and the request ends', async (kind, limits, happen) => {
    const server = serverWith();
    const caller = new AbortController();
    const outcome = kindOf(
      server.connection.send({ ...get('/x'), ...limits, signal: caller.signal }),
    );
    // Gets the call past the head of the reply, so that what happens next hits the body.
    await server.clock.advance(0);

    await happen(server, caller);

    expect([await outcome, server.requests[0]?.signal?.aborted]).toEqual([kind, true]);
  });
});

// A signal aborted beforehand fires no event any more, so its state has to be looked at before
// sending.
test('a call that was called off before is never sent', async () => {
  const { connection, requests } = serverWith();

  expect(await kindOf(connection.send(get('/x', { signal: AbortSignal.abort() })))).toBe('aborted');
  expect(requests).toEqual([]);
});

test('a strict reader takes no bytes that are not UTF-8', async () => {
  // 0xff occurs nowhere in UTF-8, and 0x22 is the closing quote: a lenient decoder would replace
  // the one bad byte, and the JSON would parse.
  const reply = await serverWith().answer('"好', 0xff, 0x22).open(get('/x'));

  expect(await kindOf(reply.json({ strict: true }))).toBe('unreadable');
});

describe('a stream', () => {
  test.each([
    [false, [{ chunk: '先说' }]],
    [true, [{ chunk: '先说' }, { chunk: '结论' }]],
  ])('of data lines gives its records (with the tail: %s)', async (keepTail, records) => {
    // Broken JSON, the comment line, the empty record and the bare number are passed over. The
    // last line has no line end, so it is given only with `keepTail`.
    const text =
      'data: {"chunk":"先说"}\r\ndata: {broken\n: hi\ndata:{}\ndata: 7\ndata: {"chunk":"结论"}';
    const reply = await serverWith().answer(text).open(get('/x'));

    expect(await all(dataRecords(reply, { keepTail }))).toEqual(records);
  });

  test('ends on the wire when its reader has had enough', async () => {
    const server = serverWith();
    server.write('data: {"isEnd":true}\n');

    // `break` calls the iterator's `return`, and that has to end the request: this body is never
    // closed from the server's side.
    for await (const _record of dataRecords(await server.connection.open(get('/x')))) break;

    expect(server.requests[0]?.signal?.aborted).toBe(true);
  });

  test('that is called off gives nothing more of what has arrived', async () => {
    const server = serverWith();
    const caller = new AbortController();
    // Both records come in one piece, so the second has already arrived when the caller aborts,
    // and must still be withheld.
    server.write('data: {"n":1}\ndata: {"n":2}\n');
    const records = dataRecords(await server.connection.open(get('/x', { signal: caller.signal })));

    await records.next();
    caller.abort();

    expect(await kindOf(records.next())).toBe('aborted');
  });
});
