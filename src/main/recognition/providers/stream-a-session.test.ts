/*
 * Drives one session through a scripted socket and a clock that moves only when a test advances
 * it, so that server events and timeouts come in a fixed order. The opening helper starts a
 * session and leaves the handshake to the test; the ready helper accepts it and clears what was
 * told. The tests then compare the raised events, the audio that the socket heard and the audio
 * handed back after the close.
 */
import { expect, test, vi } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { joinSamples } from '../audio-queue';
import { type PlayedSocket, PlayedSockets, speech, stretchesOf } from '../testing/played-sockets';
import { listenToSession } from '../testing/told';
import { StreamASession } from './stream-a-session';

vi.spyOn(console, 'warn').mockImplementation(() => {});

/**
 * The stretch counts as having come at its end.
 */
const said = (fromMs: number, toMs: number) => ({ pcm: speech(fromMs, toMs), cameAtMs: toMs });

function opening() {
  const clock = new FakeClock(0);
  const sockets = new PlayedSockets();
  const listener = listenToSession();
  const session = new StreamASession({
    channel: 'me',
    clock,
    events: listener.events,
    wsFactory: sockets.factory,
    wsUrl: 'wss://a.test',
    token: 'secret',
    model: 'fast',
    parameters: { format: 'pcm' },
    headers: { 'X-Region': 'east' },
  });
  // Turning both outcomes into text lets the failure table compare them, and leaves no rejection
  // unhandled while a test is still acting.
  const opened = session.open().then(
    () => 'opened',
    (error) => `${error.code} ${error.message}`,
  );
  return { ...listener, clock, session, socket: sockets.last, opened };
}

async function ready() {
  const line = opening();
  line.socket.accept();
  await line.opened;
  // Later expectations then start after "connecting" and "ready".
  line.told.length = 0;
  return line;
}

test('a task from its start to its end', async () => {
  const { session, socket, opened, told, usage, clock } = opening();
  const reused = speech(0, 100);
  session.send({ pcm: reused, cameAtMs: 0 });
  // The caller wipes its buffer while the frame still waits for the task. Hearing 0-200 below
  // proves that the session had kept its own copy.
  reused.fill(0);
  socket.accept();
  expect(await opened).toBe('opened');
  await expect(session.open()).rejects.toMatchObject({ code: 'ABORTED' });

  session.send(said(100, 200));
  session.keepAlive();
  socket.partial(1, '你', 0);
  const finished = session.finish();
  // Audio that comes after the finish is ignored, so 200-300 is missing from what the socket
  // heard.
  session.send(said(200, 300));
  socket.sentence(1, '你好。', 0, 150);
  socket.event('task-finished', { usage: { duration: 1 } });
  await finished;

  expect(socket.headers).toEqual({ 'X-Region': 'east', Authorization: 'bearer secret' });
  expect(socket.heard).toEqual(['0-200', 'noise 100']);
  expect(told).toEqual(['connecting', 'ready', '你…', '«你好。»', 'closed task-finished']);
  expect([usage, socket.ended, clock.waiting]).toEqual([[1], 'closed', 0]);
  // The sentence ended at 150 ms of the 300 written, noise included. The rest is not handed back,
  // because the task ended at the session's own request.
  expect(session.takeUnacknowledgedAudio().audio).toHaveLength(0);
});

type Line = ReturnType<typeof opening>;

// Each row gives the error of the open, the reason of the close, and what provokes them before the
// task has started.
test.each<[string, string, (line: Line) => unknown]>([
  ['AUTH AUTH', 'open-failed:AUTH', ({ socket }) => socket.refuse('AUTH')],
  ['NETWORK closed before ready: 1006', 'open-failed:NETWORK', ({ socket }) => socket.cut()],
  [
    'TIMEOUT connect or task-started timed out',
    'open-failed:TIMEOUT',
    ({ clock }) => clock.advance(10_000),
  ],
  [
    'TASK_FAILED Quota',
    'open-failed:TASK_FAILED',
    ({ socket }) => socket.event('task-failed', {}, { error_code: 'Quota' }),
  ],
  [
    'NETWORK closed before ready: 1000',
    'open-failed:NETWORK',
    ({ socket }) => socket.event('task-finished'),
  ],
  [
    'ABORTED finish-before-ready',
    'open-failed:ABORTED:finish-before-ready',
    ({ session }) => session.finish(),
  ],
  [
    'NETWORK frame refused',
    'open-failed:NETWORK',
    ({ session, socket }) => {
      // The frame waits until the task starts, so the refusal strikes after the connection but
      // before "ready".
      session.send(said(0, 100));
      socket.isRefusingFrames = true;
      socket.event('task-started');
    },
  ],
])('an open fails with %s', async (failure, reason, happen) => {
  const line = opening();
  await happen(line);
  expect(await line.opened).toBe(failure);
  expect(line.told).toEqual(['connecting', `closed ${reason}`]);
  expect([line.socket.ended, line.clock.waiting]).toEqual(['dropped', 0]);
});

/**
 * The code stays the same, so only the message can make the difference between a plain failure and
 * a timeout.
 */
const failWith = (error_message: string) => (socket: PlayedSocket) =>
  socket.event('task-failed', {}, { error_code: 'E1', error_message });

test.each([
  ['close:1006', (socket: PlayedSocket) => socket.cut()],
  ['task-finished', (socket: PlayedSocket) => socket.event('task-finished')],
  ['task-failed:E1', failWith('Engine error')],
  ['task-failed-timeout:E1', failWith('Request timed out')],
])('at %s the open partial is recovered, and its audio handed back', async (reason, happen) => {
  const { session, socket, told } = await ready();
  session.send(said(0, 1000));
  // A final result without words still acknowledges its audio, here up to 400 ms.
  socket.sentence(1, '', 0, 400);
  socket.partial(2, '我想', 500);
  // A blank partial must not replace the words already seen.
  socket.partial(2, ' ', 500);
  happen(socket);
  expect(told).toEqual(['«»', '我想…', '«我想» recovered', `closed ${reason}`]);

  const { audio, ...where } = session.takeUnacknowledgedAudio();
  // Of 1000 ms written, 400 are acknowledged, which leaves 400-1000 and nothing dropped.
  expect([stretchesOf(joinSamples(audio)), where]).toEqual([
    ['400-1000'],
    { startMs: 400, droppedSamples: 0 },
  ]);
  expect(session.takeUnacknowledgedAudio().audio).toHaveLength(0);
});

test('of 40 s without an answer the newest 30 are kept, also when the finish times out', async () => {
  const { session, clock, told } = await ready();
  // Five frames of 8 s make 40 s. The limit cuts into the second frame, and the 10 s dropped are
  // 160,000 samples.
  for (let atMs = 0; atMs < 40_000; atMs += 8000) session.send(said(atMs, atMs + 8000));
  void session.finish();
  await clock.advance(5000);
  const { audio, ...where } = session.takeUnacknowledgedAudio();
  expect(told).toEqual(['closed finish-timeout']);
  expect(stretchesOf(joinSamples(audio))).toEqual(['10000-40000']);
  expect(where).toEqual({ startMs: 10_000, droppedSamples: 160_000 });
});

test('a sentence that the provider leaves for the words of the next is recovered, once', async () => {
  const { session, socket, told, clock } = await ready();
  socket.partial(1, '第', 0);
  // Without words, the second sentence doesn't end the first yet.
  socket.partial(2, '', 0);
  socket.partial(1, '第一', 0);
  socket.partial(2, '第二', 900);
  // This final text comes too late: the first sentence was already raised as recovered when the
  // second got words.
  socket.sentence(1, '第一句。', 0, 800);
  await clock.advance(70);
  // A heartbeat raises no event, but it moves the time of the last message to 70.
  socket.partial(3, 'alive', 0, { heartbeat: true });
  expect(told).toEqual(['第…', '第一…', '«第一» recovered', '第二…']);
  expect(session.lastServerMessageAt).toBe(70);
});
