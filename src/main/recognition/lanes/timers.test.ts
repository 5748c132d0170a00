/*
 * Drives whole lanes through the rules that hang on elapsed time: the watchdog, the renewal of a
 * session, standby, and the noise that feeds an open sentence. The tests bring up a
 * `PlayedRecognition`, move its clock with `wait`, and then compare what was told and logged and
 * what the sockets heard. Several waits end exactly on a limit of the lane code or 1 ms before it,
 * so a changed constant there shows up here.
 */
import { expect, test } from 'vitest';
import { SttCredentialsError } from '../credentials-client';
import { PlayedRecognition } from '../testing/played-recognition';

const MINUTE_MS = 60_000;

test('a provider that is silent for 70 s while it gets audio is replaced', async () => {
  const run = await new PlayedRecognition().ready();
  await run.wait(5 * MINUTE_MS);
  // The idle minutes do no harm, because the watchdog counts only from audio that gets no answer.
  // Call this moment 0 s.
  run.speak(0, 100);
  await run.wait(50_000);
  // The empty text opens no sentence, so no tail noise follows. As a message at 50 s it answers
  // the first audio, and the count starts anew with the audio at 60 s.
  run.sockets.last.partial(1, '', 0, { heartbeat: true });
  await run.wait(10_000);
  run.speak(100, 200);
  await run.wait(30_000);
  run.speak(200, 300);
  // The limit is 60 + 70 = 130 s, and this wait ends 1 ms before it. The audio at 90 s does not
  // move it, since `Watchdog` keeps `firstAt` until a message comes.
  await run.wait(39_999);
  expect(run.told).toEqual([]);
  await run.accept(501);
  expect(run.sockets.at(1).heard).toEqual(['0-300']);
  expect(run.controller.usageSummary()).toMatchObject([{ closes: { watchdog: 1 } }]);
});

test('a renewal waits until nobody speaks, and loses no audio and no result', async () => {
  const run = await new PlayedRecognition({ channels: ['interviewer', 'me'] }).ready();
  const old = run.sockets.last;
  run.controller.setSpeechActive('interviewer', true);
  // Speech on one channel holds back the renewal of both lanes: no third socket is opened.
  await run.wait(31 * MINUTE_MS);
  expect(run.sockets.all).toHaveLength(2);

  run.controller.setSpeechActive('interviewer', false);
  run.speak(0, 100);
  await run.accept(5000);
  run.speak(100, 200);
  // The old slot is retiring now. It may still deliver its sentence, and its close is no loss, so
  // nobody is told of a reconnection.
  old.sentence(1, '好。', 0, 100);
  old.event('task-finished');
  expect([old.heard, old.ended, run.sockets.last.heard]).toEqual([
    ['0-100'],
    'closed',
    ['100-200'],
  ]);
  expect([run.told, run.asked.slice(2)]).toEqual([['«好。»'], ['renew', 'renew']]);
  expect(run.controller.usageSummary()[1]).toMatchObject({ tasks: 2, reconnects: 0 });
});

test('a renewal that keeps failing is given up, and the session kept', async () => {
  const run = await new PlayedRecognition().ready();
  run.refusals.push(...Array.from({ length: 9 }, () => new SttCredentialsError('disabled', 429)));
  await run.wait(45.5 * MINUTE_MS - 1);
  expect(run.asked).toHaveLength(6);
  await run.wait(60 * MINUTE_MS);
  // The first connection, the first try at a renewal and 5 retries make seven. Only six of the
  // nine refusals are used, so the tries do not end for want of them.
  expect(run.asked).toHaveLength(7);
  expect(run.log.at(-1)).toBe('rollover gave up after 5 retries; keeping current session');
  expect([run.told, run.sockets.last.ended]).toEqual([[], undefined]);
});

test('a session that is lost during its renewal is replaced by that one', async () => {
  const run = new PlayedRecognition();
  run.policy = { rolloverMinutes: 1 };
  await run.ready();
  await run.wait(MINUTE_MS);
  run.speak(0, 100);
  // The replacement is still opening at this point. The lane waits for it instead of opening a
  // third socket, and sends it the lost audio.
  run.sockets.at(0).cut();
  await run.accept(2000);
  expect([run.sockets.all.length, run.sockets.last.heard]).toEqual([2, ['0-100']]);
  expect(run.told).toEqual(['reconnecting', 'ready']);
});

// Without a peak no frame is noted at all. Peak 1 still counts as digital silence, which is a sign
// of life only among `noFrameChannels`. A channel in neither list never stands by.
test.each([
  ['noAudioChannels', 'digital silence', 1, 'standby'],
  ['noAudioChannels', 'sound', 2, 'reconnecting'],
  ['noFrameChannels', 'digital silence', 0, 'reconnecting'],
  ['noFrameChannels', 'no frames', undefined, 'standby'],
  ['channels', 'no frames', undefined, 'reconnecting'],
])('a lane among %s that is lost after 10 s of %s', async (option, _input, peak, status) => {
  const run = await new PlayedRecognition({ [option]: ['me'] }).ready();
  await run.wait(10_000);
  if (peak !== undefined) run.controller.noteRawAudio('me', peak);
  run.sockets.last.cut();
  expect(run.told).toEqual([status]);
});

test('a lane stands by while its device is gone, and connects as soon as it hears something', async () => {
  const run = await new PlayedRecognition({ noAudioChannels: ['me'] }).start();
  run.controller.noteDeviceUnavailable('me', true);
  await run.refuse();
  await run.wait(MINUTE_MS);
  // Peak 1 is not audible, so it neither ends the standby nor clears the device error. Peak 2 does
  // both.
  run.controller.noteRawAudio('me', 1);
  expect(run.sockets.all).toHaveLength(1);
  run.controller.noteRawAudio('me', 2);
  await run.accept();
  void run.controller.stop();
  expect(run.told).toEqual(['standby', 'ready']);
  expect(run.log.slice(1)).toEqual([
    'starved enter reason=device-error',
    'starved exit seconds=60',
    'starved total seconds=60',
  ]);
});

// The tail starts 300 ms after the audio and sends 100 ms of noise at once and on each tick. By
// 550 ms it has sent at 300, 400 and 500, hence `noise 300` and `ms=250`. Resumed audio leaves the
// sentence open, so a second tail starts at 850 ms and runs to its cap: 30 ticks, `noise 3000`.
test.each<[string, string[], (run: PlayedRecognition) => unknown]>([
  ['cap ms=3000', ['noise 3000'], () => {}],
  ['sentence-end ms=250', ['noise 300'], (run) => run.sockets.last.sentence(1, '好。', 0, 100)],
  ['paused ms=250', ['noise 300'], (run) => run.controller.pause()],
  ['resume-send ms=250', ['noise 300', '100-200', 'noise 3000'], (run) => run.speak(100, 200)],
])('an open sentence is fed silence until: %s', async (end, heard, happen) => {
  const run = await new PlayedRecognition().ready();
  run.speak(0, 100);
  run.sockets.last.partial(1, '好', 0);
  await run.wait(550);
  void happen(run);
  await run.wait(4000);
  expect(run.sockets.last.heard).toEqual(['0-100', ...heard]);
  expect(run.log[1]).toBe(`tail-extend stop reason=${end}`);
});

test("without an open sentence only the front end's keep-alives are sent", async () => {
  const run = await new PlayedRecognition().ready();
  run.speak(0, 100);
  await run.wait(15_000);
  run.controller.keepAlive('me');
  expect(run.sockets.last.heard).toEqual(['0-100', 'noise 100']);
});
