/*
 * Plays the provider's side of the wire against StreamBSession on a fake clock, and checks which
 * stretch of audio each connection hears and what the listener is told. The played sockets accept,
 * answer, end, cut or die on command, and `sockets.last` moves on to the newest one, so the order
 * of these calls is the scenario. Speech is made from its place in time, which lets a socket name
 * what it heard as stretches in ms, such as 0-4000. Time passes only through `clock.advance`, so a
 * minute of audio can be sent in one instant.
 */
import { expect, test, vi } from 'vitest';
import type { AudioWrite } from '#shared/audio/audio-source-ledger';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { joinSamples, samplesIn } from '../audio-queue';
import { PlayedSockets, speech, stretchesOf } from '../testing/played-sockets';
import { listenToSession } from '../testing/told';
import { type StreamBOptions, StreamBSession } from './stream-b-session';

// The session warns of each error code it gets, and some scenarios provoke them on purpose.
vi.spyOn(console, 'warn').mockImplementation(() => {});

/**
 * `session.open()` runs last, when the listener and the sockets are in place. Its promise is
 * handed out as `opened` instead of being awaited, so that a test can accept, refuse or abort
 * first.
 */
function opening(options: Partial<StreamBOptions> = {}) {
  const clock = new FakeClock(0);
  const sockets = new PlayedSockets();
  const listener = listenToSession();
  const writes: AudioWrite[] = [];
  const session = new StreamBSession({
    channel: 'me',
    clock,
    events: { ...listener.events, onAudioWritten: (write) => writes.push(write) },
    wsFactory: sockets.factory,
    signedUrl: 'wss://b.test?first',
    refreshUrl: async () => 'wss://b.test?fresh',
    appId: 'app',
    business: {},
    ...options,
  });
  // `cameAtMs` doesn't move the clock. The session measures pauses by the clock, so two calls in a
  // row count as speech without a pause.
  const speak = (fromMs: number, toMs: number) =>
    session.send({ pcm: speech(fromMs, toMs), cameAtMs: toMs });
  const heard = () => sockets.all.map((socket) => socket.heard);
  return { ...listener, clock, sockets, session, writes, speak, heard, opened: session.open() };
}

/**
 * The socket has to accept before the await, since nothing else here would settle `opened`.
 */
async function ready(options: Partial<StreamBOptions> = {}) {
  const line = opening(options);
  line.sockets.last.accept();
  await line.opened;
  // Emptied in place, because the listener goes on writing to this same array.
  line.told.length = 0;
  return line;
}

test('an utterance gets a connection, which ends a second after it', async () => {
  const { sockets, speak, clock, told, usage, session } = await ready({
    business: { vad_eos: 2000, language: 'en_us' },
  });
  speak(0, 100);
  await clock.advance(999);
  expect(sockets.last.isFinishing).toBe(false);
  await clock.advance(1);

  // 100 ms are 1600 samples: two full frames of 640 samples, 1280 bytes each, and a rest of 320.
  // The end is a frame of its own, with status 2 and no audio.
  const { frames } = sockets.last;
  expect(frames.map(({ data }) => [data?.status, atob(data?.audio ?? '').length])).toEqual([
    [0, 1280],
    [1, 1280],
    [1, 640],
    [2, 0],
  ]);
  expect(JSON.stringify({ ...frames[0], data: undefined })).toBe(
    '{"common":{"app_id":"app"},"business":{"language":"en_us","domain":"iat","accent":"mandarin","vad_eos":2000}}',
  );

  // The next utterance doesn't wait for the last results of this one, and a finish for both.
  speak(100, 1300);
  // The second socket isn't accepted yet, so its audio still waits when the finish is asked for.
  // It is written on acceptance, and the session closes once both streams have ended.
  const finished = session.finish();
  sockets.at(1).accept();
  sockets.at(0).segment(1, '好');
  for (const socket of sockets.all) socket.endStream();
  await finished;
  expect(sockets.at(1).heard).toEqual(['100-1300']);
  expect(told).toEqual(['好…', '«好»', 'closed finished']);
  // Usage runs on over both connections: 0.1 s, then 0.1 + 1.2. A `clock.waiting` of 0 shows that
  // no timer outlives the close.
  expect([usage, clock.waiting]).toEqual([[0.1, 1.3], 0]);
});

// The soft limit needs both 50 s written and 300 ms since the last send. At 299 ms the speech
// counts as going on, and the same connection keeps it.
test.each([
  [299, [['0-50100']]],
  [300, [['0-50000'], ['50000-50100']]],
])('after 50 s and a pause of %i ms the audio goes to %j', async (pauseMs, expected) => {
  const { speak, clock, sockets, heard } = await ready();
  speak(0, 50_000);
  await clock.advance(pauseMs);
  speak(50_000, 50_100);
  sockets.last.accept();
  expect(heard()).toEqual(expected);
});

test('at 55 s the rest of a frame is the first audio of the next connection', async () => {
  const { speak, sockets, heard } = await ready();
  // 54,960 ms are 1374 wire frames. One more frame of 40 ms reaches 55,000, and the other 60 ms of
  // the second call wait for a new connection.
  speak(0, 54_960);
  speak(54_960, 55_060);
  sockets.last.accept();
  expect(heard()).toEqual([['0-55000'], ['55000-55060']]);
});

test('when the provider ends a stream, its last silence goes ahead of the next speech', async () => {
  const { speak, sockets, heard } = await ready();
  speak(0, 4000);
  sockets.last.endStream();
  // An orderly end leaves 2500-4000 in the queue, but that alone opens no connection. The speech
  // at 4000 does, and both go out in order.
  expect(sockets.all).toHaveLength(1);
  speak(4000, 4100);
  sockets.last.accept();
  expect(heard()).toEqual([['0-4000'], ['2500-4100']]);
});

// Nothing is sent after the stream ends, so a second connection can only come from the leftover
// audio itself.
test.each([
  ['waits for the next speech, when it is the silence that ends a stream', { vad_eos: 4000 }, 1],
  ['is sent again at once, when it is longer than that', {}, 2],
])('what came after the last word %s', async (_how, business, connections) => {
  const { speak, sockets } = await ready({ business });
  speak(0, 6000);
  sockets.last.segment(1, '好', 1000);
  sockets.last.endStream();
  expect(sockets.all).toHaveLength(connections);
});

// Audio replayed after a cut is lost at a second cut. The leftover of an orderly end isn't such a
// replay yet, so it still has one to come.
test('speech that begins in that silence is sent again when the next connection is cut', async () => {
  const { speak, sockets, clock, heard } = await ready();
  speak(0, 4000);
  sockets.last.endStream();
  speak(4000, 4100);
  sockets.last.accept();
  sockets.last.cut();
  await clock.advance(500);
  sockets.last.accept();
  expect(heard()).toEqual([['0-4000'], ['2500-4100'], ['2500-4100']]);
});

// In the second row the two characters at 100 ms count as heard until 500. The replay holds the
// newest 3 s, from 1000, so 500-1000 is given up.
test.each([
  ['from just after the last word', 3000, '3200-4000', []],
  ['for 3 s at most', 100, '1000-4000', ['lost 500-1000']],
  ['for 2 s when no word has a place', 0, '2000-4000', []],
])('a cut connection is replayed %s', async (_how, lastWordMs, replay, lost) => {
  const { speak, sockets, told } = await ready();
  speak(0, 4000);
  sockets.last.segment(1, '我想', lastWordMs);
  // The words made this connection a productive one, so the next is opened at once and the clock
  // needn't move.
  sockets.last.cut();
  sockets.last.accept();
  expect(told).toEqual(['我想…', '«我想» recovered', ...lost]);
  // A connection that got nothing but a replay is finished right after it, without waiting for the
  // pause.
  expect([sockets.last.heard, sockets.last.isFinishing]).toEqual([[replay], true]);
});

test('a word keeps its place when numbers come as text, and no error as null', async () => {
  const { speak, sockets, told } = await ready();
  speak(0, 4000);
  // A `bg` of 300 leads to the same replay as a word at 3000 ms in the test above, so it counts
  // steps of 10 ms.
  const result = { sn: '1', ws: [{ bg: '300', cw: [{ w: '我想' }] }] };
  sockets.last.say({ code: null, data: { status: '1', result } });
  sockets.last.cut();
  sockets.last.accept();
  expect([told, sockets.last.heard]).toEqual([['我想…', '«我想» recovered'], ['3200-4000']]);
});

// With 5 s written the replay starts at 2000, so the lost stretch shows where the word was taken
// to end. For API that is 1000 + 600 ms, for 好 1000 + 200.
test.each([
  ['好', 1200],
  ['支付', 1400],
  ['Redis', 1400],
  ['API', 1600],
])('%s counts as heard for as long as it takes to say', async (word, endMs) => {
  const { speak, sockets, told } = await ready();
  speak(0, 5000);
  sockets.last.segment(1, word, 1000);
  sockets.last.cut();
  expect(told.at(-1)).toBe(`lost ${endMs}-2000`);
});

// The words came when 30 s had been written, so all of that counts as heard. Of the 8 s after them
// the last 2 s are replayed, and 30000-36000 is lost.
test('after words without a place, only what came later than they did is lost', async () => {
  const { speak, sockets, told } = await ready();
  speak(0, 30_000);
  sockets.last.segment(1, '我想', 0);
  speak(30_000, 38_000);
  sockets.last.cut();
  sockets.last.accept();
  expect(told).toEqual(['我想…', '«我想» recovered', 'lost 30000-36000']);
});

test('what a dead line has taken is sent again, also after its last frame, and twice if need be', async () => {
  const { speak, sockets, clock, heard, told } = await ready();
  speak(0, 5000);
  sockets.last.segment(1, '我想', 600);
  // After one second without audio the connection has sent its last frame, so the line dies while
  // results are still due.
  await clock.advance(6000);
  sockets.last.die();
  sockets.last.accept();
  await clock.advance(6000);
  sockets.last.die();
  // The second line brought no words, so its end counts as a failure and the next connection waits
  // half a second. The first one had words and was followed at once.
  await clock.advance(500);
  sockets.last.accept();
  expect(heard()).toEqual([['0-5000'], ['1000-5000'], ['1000-5000']]);
  expect(told).toEqual(['我想…', '«我想» recovered']);
});

test('a question that a connection takes to its end, and never answers, is lost', async () => {
  const { speak, clock, told } = await ready();
  speak(0, 2000);
  // One second of silence finishes the stream, and its results may then take 10 s. The loss is
  // told at 11,000 ms, not a millisecond earlier.
  await clock.advance(1000 + 9999);
  expect(told).toEqual([]);
  await clock.advance(1);
  expect(told).toEqual(['lost 0-2000']);
});

test('a replay is lost with the connection that hears it', async () => {
  const { speak, sockets, clock, told } = await ready();
  speak(0, 2000);
  sockets.last.cut();
  await clock.advance(500);
  // New speech joins the replay on the second connection. When that is cut too, 0-2000 has had its
  // second chance, but 2000-2500 has been sent only once and is replayed.
  speak(2000, 2500);
  sockets.last.accept();
  expect(told).toEqual([]);
  sockets.last.cut();
  await clock.advance(500);
  sockets.last.accept();
  expect([told, sockets.last.heard]).toEqual([['lost 0-2000'], ['2000-2500']]);
});

test('of what waits for a connection the newest 30 s are kept', async () => {
  const { speak, sockets, told } = await ready();
  sockets.last.endStream();
  // Each call is an entry of its own in the queue, and whole entries are dropped from the front:
  // two of the 32 have to go.
  for (let second = 0; second < 32; second++) speak(1000 * second, 1000 * (second + 1));
  sockets.last.accept();
  expect([told, sockets.last.heard]).toEqual([['lost 0-2000'], ['2000-32000']]);
});

test('replayed audio is reported again, with its origin', async () => {
  const { session, sockets, writes } = await ready();
  session.send({
    pcm: speech(0, 40),
    cameAtMs: 40,
    origin: { sourceEpoch: 1, beginSample: 5000, endSample: 5400 },
  });
  sockets.last.segment(1, '我');
  sockets.last.cut();
  sockets.last.accept();
  // The origin covers 400 of the 640 samples, so each write is told in two parts. Positions don't
  // start again with the replay, which takes 640-1280.
  expect(writes.map((w) => [w.beginSample, w.endSample, w.origin?.beginSample])).toEqual([
    [0, 400, 5000],
    [400, 640, undefined],
    [640, 1040, 5000],
    [1040, 1280, undefined],
  ]);
});

test('a refused frame is not lost', async () => {
  const { speak, sockets, clock } = await ready();
  speak(0, 100);
  // The refused 100-200 goes back into the queue and the connection ends. Its 0-100 is put in
  // front for replay, so the next socket hears one unbroken stretch.
  sockets.last.isRefusingFrames = true;
  speak(100, 200);
  await clock.advance(500);
  sockets.last.accept();
  expect(sockets.last.heard).toEqual(['0-200']);
});

// Three kinds of failure count alike: an error code, a refusal, and a connection that nobody
// accepts within 10 s.
test('three failures in a row, half a second apart, close the session', async () => {
  const { speak, sockets, clock, told } = await ready();
  speak(0, 100);
  sockets.last.say({ code: 10_200 });
  await clock.advance(499);
  expect(sockets.all).toHaveLength(1);
  await clock.advance(1);
  sockets.last.refuse();
  await clock.advance(500 + 10_000);
  expect([told, sockets.all.length, clock.waiting]).toEqual([['closed stream-b-unstable'], 3, 0]);
});

test.each([
  ['hands back what nobody has heard', false, ['0-2500'], []],
  ['has lost it if nobody goes on', true, [], ['lost 0-2000', 'lost 2000-2500']],
])('a session that gets no line %s', async (_how, isFinishing, unsent, lost) => {
  // By the time the refusals begin, 0-2000 is on a connection that still owes its results, and
  // 2000-2500 waits for one that can't be made.
  const { session, speak, sockets, clock, told } = await ready();
  speak(0, 2000);
  await clock.advance(1000);
  speak(2000, 2500);
  if (isFinishing) void session.finish();
  for (const _ of [1, 2, 3]) {
    sockets.last.refuse();
    await clock.advance(500);
  }
  expect(told).toEqual([...lost, 'closed stream-b-unstable']);
  expect(stretchesOf(joinSamples(session.takeUnsentAudio()))).toEqual(unsent);
});

test('a fatal code closes the session at once', async () => {
  // The partial has been shown already, so the close turns it into a recovered sentence.
  const { speak, sockets, told } = await ready();
  speak(0, 100);
  sockets.last.segment(1, '我');
  sockets.last.say({ code: 11_200 });
  expect(told).toEqual(['我…', '«我» recovered', 'closed stream-b:11200']);
});

// At exactly 240,000 ms the address is too old. The promise that never settles runs into the 5 s
// limit, and the 1600 samples of the speech are handed back.
test.each([
  ['renewed', async () => 'wss://b.test?fresh', 'wss://b.test?fresh', []],
  ['not renewed', () => new Promise<string>(() => {}), undefined, ['closed refresh-failed']],
])('an address of four minutes is %s', async (_how, refreshUrl, url, expected) => {
  const { session, speak, sockets, clock, told } = await ready({ refreshUrl });
  sockets.last.endStream();
  await clock.advance(240_000);
  speak(0, 100);
  await clock.advance(5000);
  expect([sockets.all[1]?.url, told]).toEqual([url, expected]);
  expect(samplesIn(session.takeUnsentAudio())).toBe(url ? 0 : 1600);
});

test('an open fails as its first connection does', async () => {
  const refused = opening();
  refused.sockets.last.refuse('AUTH');
  await expect(refused.opened).rejects.toMatchObject({ code: 'AUTH' });
  expect(refused.told).toEqual(['connecting', 'closed open-failed:AUTH']);

  // Issued four minutes before the clock's zero, the address has to be renewed before the first
  // connection, and a rejected renewal fails the open.
  const stale = opening({ signedUrlIssuedAt: -240_000, refreshUrl: () => Promise.reject() });
  await expect(stale.opened).rejects.toThrow('url refresh failed');

  const aborted = opening();
  aborted.session.abort('paused');
  await expect(aborted.opened).rejects.toMatchObject({ code: 'ABORTED', message: 'paused' });
  expect([aborted.sockets.last.ended, aborted.clock.waiting]).toEqual(['dropped', 0]);
});
