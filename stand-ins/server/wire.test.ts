/*
 * Checks what really passes over the connection: decoded forms, raw files, streams with their
 * troubles, and sockets. Most tests steer the next answer of a route, then read it with fetch, a
 * bare TCP socket or a WebSocket client. `hear` reduces a stream to its chunks and a last word for
 * how it ended, so that the endings can be compared as text.
 */
import { once } from 'node:events';
import { connect } from 'node:net';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { Upload } from './body';
import { acceptSocket, eventStream, frame, pause, raw } from './replies';
import { type RunningServer, startServer } from './server';

let server: RunningServer;

beforeEach(async () => {
  server = await startServer();
});
afterEach(() => server.close());

const openSocket = () => new WebSocket(new URL('/listen', server.url.replace('http', 'ws')));

/** The chunks as a client reads them, and how the stream ended. */
async function hear(patienceMs: number): Promise<string[]> {
  const heard: string[] = [];
  try {
    const { body } = await fetch(`${server.url}/words`, {
      signal: AbortSignal.timeout(patienceMs),
    });
    for await (const chunk of body ?? []) heard.push(Buffer.from(chunk).toString());
    return [...heard, 'end'];
  } catch (error) {
    // The signal also aborts a body that is being read, so running out of patience means silence;
    // any other failure counts as a cut. What was heard before stays in the list.
    return [...heard, (error as Error).name === 'TimeoutError' ? 'silence' : 'cut'];
  }
}

test('a form arrives as its fields and files', async () => {
  const form = new FormData();
  form.set('title', '简历');
  // The byte 255 never occurs in UTF-8, so a file read as text on its way would not compare equal.
  form.set('file', new File([new Uint8Array([0, 255])], '林知夏.pdf', { type: 'application/pdf' }));

  await fetch(`${server.url}/anywhere`, { method: 'POST', body: form });

  expect(server.log[0]?.body).toEqual({
    title: '简历',
    file: new Upload('林知夏.pdf', 'application/pdf', Buffer.from([0, 255])),
  });
});

test('a file outside the API comes as it is', async () => {
  const headers = { ETag: '"1"' };
  server.steer.next('GET /feed/a.zip').answer(raw('application/zip', Buffer.of(0, 9), { headers }));

  const reply = await fetch(new URL('/feed/a.zip', server.url));

  expect(reply.headers.get('ETag')).toBe('"1"');
  expect([...new Uint8Array(await reply.arrayBuffer())]).toEqual([0, 9]);
});

test.each(['cut', 'silence', 'end'] as const)('a stream breaks off by %s', async (by) => {
  // `everyMs` replaces the stream's own pauses, so the minute is skipped. Pauses don't count as
  // chunks either: `after: 2` lets 'one' and 'more' through and holds back 'three'.
  const words = eventStream([frame('one'), pause(60_000), frame({ n: 2 }, 'more'), frame('three')]);
  server.steer.next('GET /words').answer(words, { everyMs: 0, breakOff: { after: 2, by } });

  // Silence takes all the patience it is given, so it gets less; the other endings come by
  // themselves.
  expect((await hear(by === 'silence' ? 1500 : 4500)).join('')).toBe(
    `data: one\n\nevent: more\ndata: {"n":2}\n\n${by}`,
  );
});

test('a character can come in two chunks', async () => {
  server.steer.next('GET /words').answer(eventStream(['a鱼']), { splitCharacters: true });

  // A busy reader gets both at once, so look at the chunks' own frames.
  const socket = connect(Number(new URL(server.url).port), '127.0.0.1');
  // The server has to close the connection after its reply, or `toArray` would wait for more.
  socket.write('GET /words HTTP/1.1\r\nHost: here\r\nConnection: close\r\n\r\n');
  const bytes = Buffer.concat(await socket.toArray());

  // Each chunk has its length before it. The four bytes 61 e9 b1 bc are parted at b1, the first
  // later byte of the character, which gives two and two.
  expect(bytes.toString('latin1')).toContain('2\r\na\xe9\r\n2\r\n\xb1\xbc\r\n');
});

test('a stream ends when its client goes', async () => {
  const steps: string[] = [];
  function* words() {
    try {
      yield frame('one');
      // No `everyMs` is given, so this pause is really waited for. The client's leaving wakes it,
      // and the generator is finished here without its next step.
      yield pause(60_000);
      steps.push('went on');
    } finally {
      steps.push('ended');
    }
  }
  server.steer.next('GET /words').answer(eventStream(words()));

  const { body } = await fetch(`${server.url}/words`);
  await body?.cancel();

  // The server notices the closed connection some time after `cancel` has resolved.
  await vi.waitFor(() => expect(steps).toEqual(['ended']), 5000);
  expect(server.log[0]?.calledOff).toBe(true);
});

test('a socket is refused or accepted, and a reset cuts it', async () => {
  const next = server.steer.next('GET /listen');
  next.refuse(429);
  next.answer(acceptSocket((socket) => socket.on('message', (data) => socket.send(`${data}!`))));

  // The client reports a refused handshake as an error that names the status, and `once` rejects
  // on an error.
  await expect(once(openSocket(), 'open')).rejects.toThrow('429');
  const socket = openSocket();
  await once(socket, 'open');
  socket.send('hello');
  expect(String(await once(socket, 'message').then(([data]) => data))).toBe('hello!');

  server.steer.reset();
  // 1006 stands for a connection that ended without a closing frame.
  expect((await once(socket, 'close'))[0]).toBe(1006);
});
