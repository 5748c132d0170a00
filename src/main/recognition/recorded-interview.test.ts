/*
 * Plays a recorded interview through the controller, the provider sessions and the forwarder
 * against a local server, then compares the transcript and the usage report with the script.
 * `interview` builds one such run for each test and returns the handles to speak, break things and
 * wait. Speech is sent in one burst or step by step, while network replies come in real time and
 * timers wait for the fake clock. So a test first waits with `until` for something to be seen, and
 * only then advances the clock; the other way round, a timer could pass before the reply it
 * guards.
 */
import { readFileSync } from 'node:fs';
import { setTimeout as wait } from 'node:timers/promises';
import { expect, onTestFinished, test, vi } from 'vitest';
import { bearer, Connection } from '#shared/api/connection';
import type { InterviewRecord } from '#shared/api/interview';
import type { SttChannel } from '#shared/audio/channel';
import { mergeUsageSummaries } from '#shared/recognition/usage';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { INTERVIEW, type SpokenLine } from '../../../stand-ins/capture/interview';
import { INTERVIEW_FILES, Recording } from '../../../stand-ins/capture/recording';
import { SEED_RESUMES } from '../../../stand-ins/server/areas/resumes-seed';
import { LOGIN } from '../../../stand-ins/server/seed';
import { startServer } from '../../../stand-ins/server/server';
import { TestClient } from '../../../stand-ins/server/test-client';
import { systemClock } from '../time/system-clock';
import { createSttCredentialsClient, SttController, sendSttReport, TranscriptForwarder } from '.';
import { createProviderSession } from './providers/create-session';
import { type SocketFactory, webSockets } from './providers/socket';

/** Everything from the controller on is real, TLS included. Only time is moved by hand, but for pings. */

// Five minutes of speech are work for many seconds, and for many more on a busy machine.
vi.setConfig({ testTimeout: 240_000 });

const recording = new Recording(INTERVIEW_FILES);
const [QUESTION, ANSWER] = INTERVIEW as [SpokenLine, SpokenLine];
const channelOf = (line: SpokenLine): SttChannel =>
  line.speaker === 'candidate' ? 'me' : 'interviewer';

/**
 * Polls in real time, since replies over the socket don't depend on the fake clock. It has no
 * limit of its own: a condition that stays false ends with the test's timeout.
 */
async function until(holds: () => unknown): Promise<void> {
  while (!holds()) await wait(1);
}

async function interview() {
  const clock = new FakeClock(Date.now());
  const server = await startServer({ clock });
  onTestFinished(() => server.close());
  const { token } = server.steer.signIn(LOGIN.phone, 'a'.repeat(64));
  const client = Object.assign(new TestClient(server.url), { token });
  const { id: interviewId } = await client.ask<InterviewRecord>('POST /interviews', {
    resumeId: SEED_RESUMES[0]?.id,
    position: '后端工程师',
    positionCategory: 'tech',
    round: '一面',
    answerDepth: 'standard',
    answerTone: 'natural',
  });
  const api = new Connection({ base: server.url, fetch, clock });
  // The sockets get the system clock, unlike the rest of the run, and the server's own CA
  // certificate, without which the TLS connection would be refused.
  const openSocket = webSockets(systemClock, {
    ca: readFileSync(server.caCertificate.path, 'utf8'),
  });
  // Read at each send, so `failTasks` also takes effect on sockets that are already open. Text
  // frames still pass, so the task fails only when the first audio is due.
  let failsTasks = false;
  const wsFactory: SocketFactory = (...args) => {
    const socket = openSocket(...args);
    // Stream-a fails the task at a command out of turn.
    const send = (frame: string | Uint8Array) =>
      socket.send(failsTasks && typeof frame !== 'string' ? '{}' : frame);
    return { ...socket, send };
  };

  /** Each line of the transcript where it first appeared, with its latest text. */
  const lines = new Map<string, { channel: SttChannel; text: string; isFinal: boolean }>();
  const forwarder = new TranscriptForwarder({
    clock,
    emit(event) {
      if (event.type !== 'partial' && event.type !== 'sentence') return;
      const { key, text } = event.type === 'partial' ? event : event.sentence;
      // A Map keeps a key at its first place when its value is set again. A partial that grows
      // into a sentence thus keeps its position in the transcript.
      lines.set(key, { channel: event.speaker, text, isFinal: event.type === 'sentence' });
    },
  });
  const seen = { status: '', log: [] as string[], billedSeconds: 0 };
  const controller = new SttController({
    clock,
    wallClock: () => clock.now(),
    credentials: createSttCredentialsClient({
      server: api,
      interviewId,
      getToken: () => token,
      wallClock: () => clock.now(),
    }),
    createSession: (credentials, channel, context) =>
      createProviderSession(credentials, channel, { ...context, wsFactory }),
    onEvent(channel, event) {
      if (event.type === 'usage') seen.billedSeconds = event.billedSeconds;
      forwarder.handle(channel, event);
    },
    onStatus: (status, channel) => {
      seen.status = `${channel} ${status}`;
    },
    log: (line) => seen.log.push(line),
  });
  onTestFinished(() => controller.abortAll('ended'));

  // A partial can be closed with an empty text, which takes back what it showed. Such lines are
  // left out here.
  const shown = () => [...lines.values()].filter((line) => line.text);
  const send = (line: SpokenLine, fromMs: number, toMs: number, channel = channelOf(line)) => {
    // `atMs` counts from the line's beginning and may be negative, which plays the recording from
    // before it. The pieces go out at once, without waiting for the clock.
    for (let atMs = fromMs; atMs < toMs; atMs += 100) {
      controller.send(channel, recording.hear(line.speaker, line.beginMs + atMs, 100, 16_000));
    }
  };
  return {
    clock,
    server,
    controller,
    forwarder,
    seen,
    send,
    shown,
    transcript: () => shown().map((line) => `${line.channel}: ${line.text}`),
    /** As the stream gate lets it through: with half a second before, and a second behind. */
    say: (line: SpokenLine, fromMs = -500, channel = channelOf(line)) =>
      send(line, fromMs, line.endMs - line.beginMs + 1000, channel),
    // A provider may split one line into several sentences, so it is enough that a final text
    // matches the line's end. That also means everything before it has been recognised.
    heard: (line: SpokenLine) =>
      until(() => shown().some(({ text, isFinal }) => isFinal && line.text.endsWith(text))),
    failTasks() {
      failsTasks = true;
    },
    // The failure has to be logged before the clock moves, or the wait for the next attempt might
    // not have begun and the 2000 ms would pass unused. The count covers the whole run's log, not
    // just the latest failure.
    async reconnect(afterFailures: number) {
      await until(() => seen.log.length >= afterFailures);
      await clock.advance(2000);
    },
    // Stopping the controller yields the usage, so this ends the run. It returns the server's log
    // entries for the report, by which a test sees both the status and the body that arrived.
    async report() {
      const usage = controller.stop().then((items) => mergeUsageSummaries([items]));
      await sendSttReport({
        server: api.with(bearer(token)),
        interviewId,
        usage: { interviewId, usage },
        latency: undefined,
        latencyOptIn: false,
        appVersion: '1.0.0',
        platform: 'darwin',
        log: () => {},
      });
      return server.log.filter(({ request }) => request === 'POST /stt/report');
    },
  };
}

const script = (lines: readonly SpokenLine[]) => lines.map((l) => `${channelOf(l)}: ${l.text}`);

// The pause splits each lane's work in two, hence two tasks for each in the report.
test('the recording gives its script on both lanes, without the echo, over a pause', async () => {
  const run = await interview();
  await run.controller.start();
  for (const [index, line] of INTERVIEW.entries()) {
    run.say(line);
    await run.heard(line);
    if (line.speaker === 'interviewer') {
      // The same audio on the other lane plays the part of an echo. It comes after the line was
      // heard, so the forwarder already has the text to compare it with.
      run.say(line, -500, 'me');
      // The interviewer's lines have even indexes, so this asks for one more dropped echo each
      // time: above 0 at index 0, above 1 at index 2.
      await until(() => run.forwarder.stats.echoDropped > index / 2);
    }
    // Resuming waits until the pause is complete.
    if (index === 3) await run.controller.pause().then(() => run.controller.resume());
    await run.clock.advance(3001);
  }
  expect(run.transcript()).toEqual(script(INTERVIEW));
  expect(await run.report()).toMatchObject([
    { status: 200, body: { usage: [{ tasks: 2, billedSeconds: 22 }, { tasks: 2 }] } },
  ]);
});

test('a socket that is cut twice in the middle of a sentence costs no word, and repeats none', async () => {
  const run = await interview();
  await run.controller.start();
  for (const [index, line] of [QUESTION, ANSWER, INTERVIEW[2] as SpokenLine].entries()) {
    if (line === ANSWER) run.say(line);
    else {
      run.send(line, -500, 2000);
      // Waits for an open partial, so that the cut falls inside a sentence. On the third line the
      // last entry is at first the final answer, which doesn't satisfy this.
      await until(() => run.shown().at(-1)?.isFinal === false);
      run.server.areas.recognition.cut('interviewer');
      // Goes on at exactly 2000 ms, where the first part stopped, so a missing or doubled word can
      // only come from the reconnect.
      run.say(line, 2000);
      // Each cut adds one log entry: index 0 waits for the first, index 2 for the second.
      await run.reconnect(index / 2 + 1);
    }
    await run.heard(line);
  }
  expect(run.transcript()).toEqual(script(INTERVIEW.slice(0, 3)));
  expect(await run.report()).toMatchObject([
    { body: { usage: [{ reconnects: 2, closes: { abnormal: 2 }, gapSeconds: 0 }, {}] } },
  ]);
});

test.each<[string, (run: Awaited<ReturnType<typeof interview>>) => void]>([
  ['refused upgrades', ({ server }) => server.steer.always('GET /stream-a/me').refuse(503)],
  ['tasks that fail at the first sound', (run) => run.failTasks()],
])('after three %s the second provider has what was said meanwhile', async (_what, happen) => {
  const run = await interview();
  happen(run);
  await run.controller.start();
  // Spoken once, while the first provider is still failing. The second can only have it if the
  // audio is kept across the failed attempts.
  run.say(ANSWER);
  await run.reconnect(1);
  await run.reconnect(2);
  await run.heard(ANSWER);
  expect([run.transcript(), run.seen.status]).toEqual([script([ANSWER]), 'me failover']);
  expect(await run.report()).toMatchObject([
    { body: { usage: [{}, { failovers: 1 }, { channel: 'me', provider: 'stream-b', tasks: 1 }] } },
  ]);
});

test('a slow open is raced, a silent provider left, and an expired token replaced', async () => {
  const run = await interview();
  const { steer, areas, log } = run.server;
  steer.next('GET /stream-a/me').after(9000).work();
  const started = run.controller.start();
  // `start` can't be awaited yet, because the delayed open needs the clock to move. Once the
  // request has reached the server, advancing by 4000 ms is enough to set off the second
  // connection.
  await until(() => run.seen.status && log.some(({ request }) => request === 'GET /stream-a/me'));
  await run.clock.advance(4000);
  await started;

  await run.clock.advance(1000);
  areas.recognition.goSilent('me');
  areas.recognition.expireCredentials();
  run.say(ANSWER);
  // Just beyond the 70 seconds of silence after which the controller gives the connection up.
  await run.clock.advance(70_500);
  // The fourth entry is the reconnect refused for the expired token. The next attempt has to bring
  // fresh credentials.
  await run.reconnect(4);
  await run.heard(ANSWER);
  expect(run.seen.log.map((line) => line.replace('[stt:controller:me] ', ''))).toEqual([
    'open slow; racing a second connection',
    'no server message for 70s; reconnecting',
    'session closed provider=stream-a reason=watchdog',
    'open failed provider=stream-a code=AUTH',
  ]);
  expect(run.transcript()).toEqual(script([ANSWER]));
});

test('five minutes of unbroken speech through stream-b read on at each roll', async () => {
  const run = await interview();
  run.server.areas.recognition.useProvider('stream-b');
  await run.controller.start();
  const text = () => run.shown().reduce((all, line) => all + line.text, '');
  let said = '';
  let sentMs = 0;
  for (let turn = 0; sentMs < 300_000; turn++) {
    const line = INTERVIEW[turn % INTERVIEW.length] as SpokenLine;
    for (let atMs = 0; atMs < line.endMs - line.beginMs; atMs += 100, sentMs += 100) {
      // Both speakers go to one channel, so that its speech has no gaps.
      run.send(line, atMs, atMs + 100, 'me');
      // The clock must not run away from the network, or limits would pass that never did.
      await until(() => run.seen.billedSeconds > sentMs / 1000 - 1.5);
      await run.clock.advance(100);
    }
    said += line.text;
    // The last few characters may still be unrecognised while speech goes on, so up to six may be
    // missing here. The exact comparison comes after `stop`, which brings in the rest.
    await until(() => text().length >= said.length - 6);
  }
  await run.controller.stop();

  expect(text()).toBe(said);
  const addresses = run.server.log.filter(({ request }) => request.startsWith('GET /stream-b/me'));
  expect(addresses).toHaveLength(6);
  // Six connections share two addresses, so an address is used again for several rolls.
  expect(new Set(addresses.map(({ request }) => request)).size).toBe(2);
});
