/*
 * Runs the practice controller with the real `PracticeMicrophone` on top of a played audio side
 * and a played server. The steps of the audio side land in `done` when they are over, the requests
 * in `got`, and the flag for a running practice in `core`. Most calls are started without waiting
 * for them, and `pass` then moves the clock, so that the tests can act in the middle of a start or
 * a stop and check the order in which things finish.
 */
import { expect, test } from 'vitest';
import type { PracticeExpiredEvent } from '#shared/practice/core-link';
import { sleep } from '#shared/time/clock';
import { PracticeMicrophone } from './microphone';
import { PracticeController } from './practice-controller';
import { OWNER, type Played, playServer, SESSION, success } from './testing/played-server';

const FIRST = { sessionId: SESSION, ownerId: OWNER, token: 't' };
const SECOND = { ...FIRST, sessionId: '11111111-2222-4333-8444-555555555555' };

/** Capture takes 100 ms to start, and as long to stop. */
function playCore() {
  const played = playServer();
  const { clock, server, keepEnds } = played;
  const ends = keepEnds();
  // `failsWith` set to null lets a start succeed. Anything else fails it, and undefined is a
  // failure without an error code.
  const core = {
    isPracticing: false,
    isInterviewing: false,
    failsWith: null as string | undefined | null,
  };
  const done: string[] = [];
  const expiries: PracticeExpiredEvent[] = [];
  const take = (step: string) => sleep(clock, 100).then(() => void done.push(step));
  const microphone = new PracticeMicrophone(
    {
      setAudioContext: () => void done.push('context'),
      startAudioPipeline: () => take('started').then(() => core.failsWith === null),
      stopAudioPipeline: () => take('stopped'),
      lastCaptureErrorCode: () => core.failsWith ?? undefined,
      // The outer call comes before the stop and the inner one after it, so "reported" must follow
      // "stopped".
      prepareSttReport: () => () => done.push('reported'),
      setPracticeListening: () => {},
      requestPracticeTurnProb: async () => 0.7,
    },
    clock,
    () => done.push('turn ended'),
  );
  const controller = new PracticeController({
    clock,
    microphone,
    server,
    wallNow: () => clock.now(),
    ends,
    isInterviewActive: () => core.isInterviewing,
    setPracticeActive: (on) => Object.assign(core, { isPracticing: on }),
    tellExpired: (event) => expiries.push(event),
    tellPutAway: () => done.push('page told'),
    onAuthExpired: (errorCode) => done.push(`login expired ${errorCode}`),
  });
  return { ...played, ends, core, done, expiries, microphone, controller };
}

test('there is one practice at a time, and none beside an interview', async () => {
  const { controller, core, got, pass } = playCore();
  core.isInterviewing = true;
  expect([controller.attach(FIRST).ok, core.isPracticing]).toEqual([false, false]);
  core.isInterviewing = false;
  // Attaching the same session again is accepted and doesn't add a second first beat; another
  // session is refused meanwhile.
  expect([FIRST, FIRST, SECOND].map((one) => controller.attach(one).ok)).toEqual([
    true,
    true,
    false,
  ]);
  await pass();
  expect([got.heartbeat.length, core.isPracticing]).toEqual([1, true]);
});

test('what the core has measured is on disk the moment that a practice is abandoned', async () => {
  const { controller, usual, got, onDisk, pass } = playCore();
  controller.attach(FIRST);
  await pass(90_700);
  // A refused login leaves the end on disk without a retry timer, so the requests counted below
  // come from the calls alone.
  usual.end = [401];
  void controller.abandon();
  // Nothing is awaited between `abandon` and this check: the write has to happen within the call
  // itself. The 90.7 seconds are rounded down to 90.
  expect(onDisk()).toEqual([90]);

  await pass(1000);
  await controller.end({ ...FIRST, nativeDurationSeconds: 500 });
  await controller.end({ ...SECOND, nativeDurationSeconds: 12.9 });
  // For the first session the measured 90 wins over the page's 500. The second was never attached,
  // so the page's 12.9 is taken and rounded down to 12.
  expect(got.end.map((body) => JSON.parse(body).nativeDurationSeconds)).toEqual([90, 90, 12]);
});

test.for([
  ['ends it', 1],
  ['hangs', 10],
] as const)(
  'a window that is put away stops hearing at once, and has time for its answer: its page %s',
  async ([page, seconds]) => {
    const { controller, core, done, got, pass } = playCore();
    void controller.startCapture(FIRST);
    await pass(100);
    controller.putAway();
    await pass(1000);
    // The first two steps, "context" and "started", are cut off. The microphone has stopped, but
    // no end is sent yet, for the page may still bring its answer.
    expect([done.slice(2), got.end]).toEqual([['page told', 'stopped', 'reported'], []]);

    if (page === 'ends it') {
      await controller.end(FIRST);
      controller.bringBack();
      // The next practice must still be running 10 seconds later, so the time limit set for the
      // first window may not reach it.
      controller.attach(SECOND);
    }
    await pass(10_000);
    expect([got.end, core.isPracticing]).toEqual([
      [`{"nativeDurationSeconds":${seconds}}`],
      page === 'ends it',
    ]);
  },
);

test('a practice that only begins in a window that was put away gets no microphone, and is ended', async () => {
  const { controller, core, done, got, pass } = playCore();
  controller.putAway();
  const start = controller.startCapture(FIRST);
  await pass(10_000);
  // No "context" among the steps: the practice's login was never handed to the audio side.
  expect([await start, done]).toEqual([{ ok: false, reason: 'BUSY' }, ['page told']]);
  expect([got.end.length, core.isPracticing]).toEqual([1, false]);
});

test('a practice that is slow to stop leaves the flag and the microphone of the next alone', async () => {
  const { controller, core, done, pass } = playCore();
  void controller.startCapture(FIRST);
  await pass(100);
  void controller.end(FIRST);
  const next = controller.startCapture(SECOND);
  // The stop of the first takes 100 ms and the start of the second another 100, because `open`
  // waits for the closing before it.
  await pass(200);
  expect([await next, core.isPracticing]).toEqual([{ ok: true }, true]);
  // The second "context" has to come after "reported", since the report of the first practice
  // still needs its own login.
  expect(done).toEqual(['context', 'started', 'stopped', 'reported', 'context', 'started']);
});

test('a practice that is left before the one before it has stopped never takes up its login', async () => {
  const { controller, core, done, pass } = playCore();
  void controller.startCapture(FIRST);
  await pass(100);
  void controller.end(FIRST);
  const next = controller.startCapture(SECOND);
  // The second is still waiting for the first to stop. It has no capture of its own yet, so ending
  // it must not cause another stop.
  void controller.end(SECOND);
  await pass(300);
  expect([await next, core.isPracticing]).toEqual([
    { ok: false, reason: 'STT_UNAVAILABLE' },
    false,
  ]);
  expect(done).toEqual(['context', 'started', 'stopped', 'reported']);
});

test.for([
  ['PERMISSION_MIC', 'MIC_PERMISSION'],
  ['NATIVE_MODULE', 'MIC_UNAVAILABLE'],
  [undefined, 'STT_UNAVAILABLE'],
  [null, 'STT_UNAVAILABLE'],
] as const)(
  'a start that fails with %s, or is called off, leaves nothing running',
  async ([code, reason]) => {
    const { controller, microphone, core, done, pass } = playCore();
    core.failsWith = code;
    const start = controller.startCapture(FIRST);
    expect(await controller.startCapture(FIRST)).toEqual({ ok: false, reason: 'BUSY' });
    // With null the start itself would succeed; closing during it is what calls it off.
    if (code === null) void microphone.close();
    await pass(200);
    // The flag stays on: a failed microphone doesn't end the practice.
    expect([await start, done.slice(-2), core.isPracticing]).toEqual([
      { ok: false, reason },
      ['stopped', 'reported'],
      true,
    ]);
  },
);

test('beats tell of idleness until the server refuses that', async () => {
  const { controller, next, got, pass } = playCore();
  controller.attach(FIRST);
  await pass(5000);
  controller.noteAction();
  next.heartbeat.push([400]);
  await pass(10_000);
  await pass(15_000);
  // The action at 5 seconds and the beat at 15 give 10 seconds of idleness. The refused beat is
  // repeated with the same sequence number and without the idleness, which later beats leave out
  // from the start.
  expect(got.heartbeat.map((body) => JSON.parse(body))).toEqual([
    { sequence: 1, paused: false, lastActionAgoSeconds: 0 },
    { sequence: 2, paused: false, lastActionAgoSeconds: 10 },
    { sequence: 2, paused: false },
    { sequence: 3, paused: false },
  ]);
});

// A status alone isn't enough where the body shows that something else answered, as with a page of
// HTML: such a beat counts as failed and the practice goes on.
test.for<[Played, PracticeExpiredEvent | undefined, endsSent: number]>([
  [
    [409, { errorCode: 'INTERVIEW_TAKEN_OVER', data: { byDeviceClass: 'mobile' } }],
    { reason: 'taken-over', byDeviceClass: 'mobile' },
    0,
  ],
  [success({ ended: true }), { reason: 'ended' }, 0],
  [success({ expired: true }), { reason: 'expired' }, 0],
  [[403], { reason: 'expired' }, 0],
  [[404], { reason: 'gone' }, 1],
  [[401, { errorCode: 'SESSION_REPLACED' }], { reason: 'unauthorized' }, 0],
  [[409], undefined, 0],
  [[403, '<html>'], undefined, 0],
  [[404, '<html>'], undefined, 0],
  [[404, '404 page not found'], undefined, 0],
])('a beat that is answered with %j', async ([reply, expiry, endsSent]) => {
  const { controller, core, next, got, expiries, done, pass } = playCore();
  next.heartbeat.push(reply);
  void controller.startCapture(FIRST);
  await pass(1000);
  expect([expiries[0], got.end.length, core.isPracticing]).toEqual([expiry, endsSent, !expiry]);
  // The login is given up only when the start that uses it is over.
  const hasExpired = done.at(-1) === 'login expired SESSION_REPLACED';
  expect(hasExpired).toBe(expiry?.reason === 'unauthorized');
});

test('a practice that a lost login has interrupted goes on after the next one, and counts as one', async () => {
  const { controller, core, got, pass } = playCore();
  controller.attach(FIRST);
  await pass(40_000);
  controller.letGo();
  await pass(60_000);
  expect([got.end, core.isPracticing]).toEqual([[], false]);
  controller.attach(FIRST);
  await pass(20_000);
  void controller.end(FIRST);
  await pass(1000);
  // 40 seconds before the break and 20 after it; the 60 in between don't count.
  expect(got.end).toEqual(['{"nativeDurationSeconds":60}']);
});

test('an end that the server hasn’t heard of is forgotten for who goes back, and the practice counts as one', async () => {
  const { controller, ends, usual, got, onDisk, pass } = playCore();
  const online = usual.end;
  usual.end = [401];
  controller.attach(FIRST);
  await pass(40_000);
  await controller.end(FIRST);
  usual.end = online;
  // The refused end is still on disk here. Left there, a later replay would send it for a practice
  // that is running again.
  await ends.takeBack({ interviewId: SESSION, ownerId: OWNER });
  controller.attach(FIRST);
  await pass(20_000);
  expect([got.end.length, onDisk()]).toEqual([1, []]);
  await controller.end(FIRST);
  // The first request, with the refused login, is cut off. The second carries the 40 and the 20
  // seconds together.
  expect(got.end.slice(1)).toEqual(['{"nativeDurationSeconds":60}']);
});

test('an end without a page goes out with the newest login', async () => {
  const { controller, ends, login, taken, pass } = playCore();
  controller.attach(FIRST);
  login.token = 'renewed';
  // The practice was attached with the token "t", so its end has to pick up the token noted here
  // for the same owner.
  ends.noteLogin(OWNER, 'renewed');
  void controller.abandon();
  await pass();
  expect(taken()).toEqual(['end']);
});

test('at a log-off the end is on disk at once, and sent when the page has spoken', async () => {
  const { controller, got, onDisk, pass } = playCore();
  controller.attach(FIRST);
  await pass(5000);
  controller.recordEnd();
  expect(onDisk()).toEqual([5]);
  await pass(60_000);
  expect(got.end).toEqual([]);
  await controller.end(FIRST);
  // The length is fixed when the end is recorded: 65 seconds have passed by now, yet 5 are sent.
  expect([got.end, onDisk()]).toEqual([['{"nativeDurationSeconds":5}'], []]);
});

test('quitting waits for an end that hangs no longer than 2.5 seconds', async () => {
  const { controller, next, pass } = playCore();
  expect(await controller.endBeforeQuit()).toBe(true);
  controller.attach(FIRST);
  // An answer that never comes, so the time limit alone can finish the wait.
  next.end.push(new Promise(() => {}));
  const waiting = controller.endBeforeQuit();
  await pass(2500);
  expect(await waiting).toBe(false);
});
