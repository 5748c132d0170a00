/*
 * Plays connection histories against the controller and checks how a lane opens, retries, changes
 * provider and gives up. Time is part of each script: `wait`, `accept` and `refuse` take
 * milliseconds, and `sockets.last` is the newest connection. The outcome is read from what sockets
 * heard, the statuses in `told` and the credential reasons in `asked`. A reconnect that uses
 * cached credentials again leaves no entry in `asked`.
 */
import { expect, test, vi } from 'vitest';
import { SttCredentialsError } from '../credentials-client';
import { PlayedRecognition } from '../testing/played-recognition';
import type { PlayedSocket } from '../testing/played-sockets';

test('an open that takes 4 s is raced, and the first to be ready is kept', async () => {
  const onFirstReady = vi.fn();
  const run = await new PlayedRecognition({ onFirstReady }).start();
  run.speak(0, 100);
  await run.wait(3999);
  expect(run.sockets.all).toHaveLength(1);
  // The hedge fires 1 ms into this wait, so the second socket is 300 ms old when accepted; that is
  // the `handshakeMs` expected below.
  await run.accept(301);

  expect(run.sockets.all.map((one) => [one.ended, one.heard])).toEqual([
    ['dropped', []],
    [undefined, ['0-100']],
  ]);
  expect([run.told, run.asked]).toEqual([['ready'], ['start']]);
  expect(run.controller.usageSummary()).toMatchObject([{ tasks: 1, reconnects: 0 }]);
  expect(onFirstReady.mock.calls).toEqual([
    ['me', { credentialsMs: 0, handshakeMs: 300, attempts: 1 }],
  ]);
});

test('two racers that fail are one failure', async () => {
  const run = await new PlayedRecognition().start();
  await run.refuse(4000);
  // The racer left over gets no answer and times out 10 s after the start. Being the last, its
  // error is the one that the lane reports.
  await run.wait(6000);
  expect(run.log).toEqual([
    'open slow; racing a second connection',
    'one racing connection failed; waiting for the other',
    'open failed provider=stream-a code=TIMEOUT',
  ]);
  expect(run.told).toEqual(['reconnecting']);
});

test('a session that closes as soon as it is ready has failed to open', async () => {
  const run = await new PlayedRecognition().start();
  // The cut follows at once, so the slot is already closed when Attempt learns that it opened. No
  // 'ready' is told and no task is counted.
  run.sockets.last.accept();
  run.sockets.last.cut();
  await run.wait();
  expect([run.told, run.controller.usageSummary()]).toEqual([['reconnecting'], []]);
});

test('three failures move a lane to the other provider for good, with what was said meanwhile', async () => {
  const run = await new PlayedRecognition().start();
  run.speak(0, 300);
  await run.refuse();
  await run.refuse(500);
  await run.refuse(1000);
  await run.accept();
  expect(run.sockets.last.heard).toEqual(['0-300']);
  expect([run.told, run.asked]).toEqual([
    ['reconnecting', 'failover'],
    ['start', 'failover'],
  ]);

  // `pause()` changes the phase before it waits for the last results, so `resume()` may follow
  // without an await. The resume asks for new credentials, and after a failover every request goes
  // out as 'failover'.
  void run.controller.pause();
  run.sockets.last.endStream();
  void run.controller.resume();
  expect(run.asked.at(-1)).toBe('failover');
  expect(run.controller.usageSummary()).toMatchObject([
    { model: 'fast', failovers: 1, tasks: 0 },
    { model: 'iat', provider: 'stream-b', tasks: 1, billedSeconds: 1 },
  ]);
});

/**
 * Both failures below have the same error code and differ in the message alone, yet only one of
 * them counts against the provider.
 */
const failTask = (message: string) => (socket: PlayedSocket) =>
  socket.event('task-failed', {}, { error_code: 'E1', error_message: message });
const fail = failTask('Engine error');
const timeOut = failTask('Request timed out');
const cut = (socket: PlayedSocket) => socket.cut();
const failLater = (socket: PlayedSocket) => {
  socket.sentence(1, '好。', 0, 100);
  fail(socket);
};

// In the second row the first, third and last ends are the ones that count. Those between them
// neither add to the count nor start it anew.
test.each<[string, boolean, ((socket: PlayedSocket) => void)[]]>([
  ['fail', true, [fail, fail, fail]],
  ['fail, with others between them', true, [fail, cut, fail, timeOut, failLater, fail]],
  ['fail after a sentence', false, [failLater, failLater, failLater]],
  ['time out', false, [timeOut, timeOut, timeOut]],
  ['are cut', false, [cut, cut, cut]],
])(
  'after three sessions that %s a lane moves to the other provider: %s',
  async (_how, moves, ends) => {
    const run = await new PlayedRecognition().start();
    for (const end of ends) {
      await run.accept();
      end(run.sockets.last);
      await run.wait(2000);
    }
    expect(run.asked.includes('failover')).toBe(moves);
  },
);

test('what a provider fails to hear is heard by the other, which is kept when it fails, too', async () => {
  const run = await new PlayedRecognition().ready();
  run.speak(0, 300);
  run.sockets.last.partial(1, '我', 0);
  // What is said between sessions gets ranges of its own, 800-900 and 1300-1400, so the list below
  // proves that nothing was lost, repeated or put out of order over three failures.
  for (const afterMs of [500, 1000]) {
    fail(run.sockets.last);
    run.speak(300 + afterMs, 400 + afterMs);
    await run.accept(afterMs);
  }
  fail(run.sockets.last);
  await run.accept();
  expect(run.sockets.last.heard).toEqual(['0-300', '800-900', '1300-1400']);

  // The waits go on from the 500 and 1000 ms above, although each session got ready, and level off
  // at 8 s. Four sockets exist at first, three from before the move and one after it; each pass
  // adds one.
  for (const [times, afterMs] of [2000, 4000, 8000, 8000].entries()) {
    run.sockets.last.say({ code: 11_201 });
    await run.wait(afterMs - 1);
    expect(run.sockets.all).toHaveLength(4 + times);
    await run.accept(1);
  }
  expect(run.asked).toEqual(['start', 'failover']);
});

test('a lane that is refused the other provider is disabled until the first one works again', async () => {
  const run = await new PlayedRecognition().start();
  await run.accept();
  const failNext = async (afterMs: number) => {
    const before = run.sockets.all.length;
    await run.wait(afterMs - 1);
    expect(run.sockets.all).toHaveLength(before);
    await run.accept(1);
    expect(run.sockets.all).toHaveLength(before + 1);
    fail(run.sockets.last);
  };
  fail(run.sockets.last);
  await failNext(500);
  // Reconnects use the cached credentials, so this refusal stays queued until the third failure
  // asks for the other provider.
  run.refusals.push(new SttCredentialsError('disabled', 503, 'STT_NOT_CONFIGURED'));
  await failNext(1000);
  // This lane is disabled but still retries its first provider, so the audio is kept for the next
  // session.
  run.speak(0, 300);
  // Refused opens have waits of their own, 500 and then 1000 ms. The next failed task goes on from
  // the 2000 ms here to 4000.
  await run.refuse(2000);
  await run.refuse(500);
  await run.accept(1000);
  const lost = ['ready', 'reconnecting'];
  expect(run.told).toEqual([...lost, ...lost, ...lost, 'disabled', 'ready']);
  expect(run.sockets.last.heard).toEqual(['0-300']);

  fail(run.sockets.last);
  await failNext(4000);
  await run.accept(8000);
  // After a session that lasts a minute the wait is 500 ms again, not another 8 s.
  await run.wait(60_000);
  fail(run.sockets.last);
  await failNext(500);
  expect(run.asked).toEqual(['start', 'failover']);
});

test('what an old session still says leaves a planned reconnect as it is', async () => {
  const run = new PlayedRecognition();
  run.policy = { rolloverMinutes: 1 };
  await run.ready();
  await run.accept(60_000);
  fail(run.sockets.last);
  // The session replaced at 60 s speaks up after its successor has failed. If its sentence or its
  // end cancelled the pending retry, there would be no third socket.
  run.sockets.at(0).sentence(1, '好。', 0, 100);
  run.sockets.at(0).event('task-finished');
  await run.wait(500);
  expect(run.sockets.all).toHaveLength(3);
});

test('the waits between attempts grow to 8 s, and start anew after a success', async () => {
  const run = new PlayedRecognition();
  run.refusals.push(...Array.from({ length: 7 }, () => new Error('no route')));
  await run.start();
  const askedAfter: number[] = [];
  // Seven refusals serve the request of `start()` and the first six noted here; the seventh noted
  // gets credentials and opens a socket, which ends the loop. The waits of 0.5, 1, 2, 4 and 8 s
  // add up to 15.5 s.
  for (let ms = 500; run.sockets.all.length === 0; ms += 500) {
    const before = run.asked.length;
    await run.wait(500);
    askedAfter.push(...run.asked.slice(before).map(() => ms));
  }
  // Each third failure is followed at once by a request for the other provider.
  expect(askedAfter).toEqual([500, 1500, 1500, 3500, 7500, 7500, 15_500]);

  await run.accept();
  run.sockets.last.cut();
  await run.wait(500);
  expect(run.sockets.all).toHaveLength(2);
});

test('credentials are used again, unless they were refused or are about to expire', async () => {
  const run = await new PlayedRecognition().ready();
  run.sockets.last.cut();
  await run.refuse(500, 'AUTH');
  await run.accept(1000);
  // After this wait no more than the 30 s safety margin is left of the credentials, so the next
  // reconnect must ask for new ones.
  await run.wait(570_000);
  run.sockets.last.cut();
  await run.accept(500);
  run.controller.dropCredentials();
  run.sockets.last.cut();
  await run.accept(500);
  expect(run.sockets.all.map((socket) => socket.url.at(-1)).join('')).toBe('11234');
});

test('a refusal for good on one lane aborts both, once', async () => {
  const run = await new PlayedRecognition({ channels: ['me', 'interviewer'] }).ready();
  // Without this the reconnect would use its cached credentials and never meet the refusal.
  run.controller.dropCredentials();
  run.refusals.push(new SttCredentialsError('ended', 404, 'INTERVIEW_NOT_FOUND'));
  run.sockets.at(0).cut();
  await run.wait(500);
  expect(run.told).toEqual(['reconnecting', 'aborted ended INTERVIEW_NOT_FOUND']);
  expect([run.sockets.at(1).ended, run.clock.waiting]).toEqual(['dropped', 0]);
  expect(await run.controller.stop()).toHaveLength(2);
});

test('a disabled lane drops its audio without a gap, and gets a new chance at a resume', async () => {
  const run = new PlayedRecognition();
  run.refusals.push(new SttCredentialsError('disabled', 503, 'STT_DISABLED'));
  const started = run.controller.start();
  // The start is not awaited, so these 500 ms are queued before the refusal comes, and the next
  // 100 ms follow it. Neither may reach the session after the resume.
  run.speak(0, 500);
  await started;
  run.speak(500, 600);
  await run.controller.pause();
  void run.controller.resume();
  await run.accept();
  expect([run.told, run.sockets.last.heard]).toEqual([['disabled', 'ready'], []]);
});

test('credentials that come after a pause open nothing', async () => {
  const run = new PlayedRecognition();
  const started = run.controller.start();
  // The reply is still under way, and must find the lane paused without leaving a socket or a
  // timer behind.
  await run.controller.pause();
  await started;
  expect([run.sockets.all, run.told, run.clock.waiting]).toEqual([[], [], 0]);
});

test('a listener that fails stops nothing, and its message stays out of the log', async () => {
  const run = await new PlayedRecognition({
    onEvent: () => {
      throw new TypeError('what somebody said');
    },
  }).start();
  await run.accept();
  expect(run.told).toEqual(['ready']);
  // The set folds repeats, since the listener throws at each event, but any line that quoted the
  // message would still show.
  expect(new Set(run.log)).toEqual(new Set(['[stt:controller] handler error: TypeError']));
});
