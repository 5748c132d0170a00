import { mkdtempSync, readdirSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { sleep } from '#shared/time/clock';
import { INTERVIEW_FILES } from '../../../../stand-ins/capture/recording';
import { INTERVIEW_ID, playedComputer } from '../testing/played-computer';

// Vitest lifts this above the imports, so the modules under test load without the real Electron.
vi.mock('electron', () => ({}));

/**
 * Only the part that matters here: toMatchObject ignores further fields of the event.
 */
const sentence = (text: string) => ({ type: 'sentence', sentence: { text } });

test('the last words reach the window before a stop completes, and ask no question any more', async () => {
  const { pipeline, recognition, clock, told, questions } = playedComputer();
  await pipeline.start();
  recognition().say('interviewer', '请介绍一下自己。');
  // The last sentence falls into the stop itself, 2 s after it began, when the run has already
  // been taken down.
  recognition().stop.mockImplementation(async () => {
    await sleep(clock, 2000);
    recognition().say('interviewer', '今天就到这里。');
    return [];
  });
  // Not awaited yet: the stop hangs on the played clock, which has to be advanced first.
  const toldAtStop = pipeline.stop().then(() => told('stt:transcript'));
  await clock.advance(2000);
  expect(await toldAtStop).toMatchObject([
    sentence('请介绍一下自己。'),
    sentence('今天就到这里。'),
  ]);
  // Both sentences were shown, but only the first was handed on to the questions.
  expect(questions.onTranscript).toHaveBeenCalledOnce();
});

test('a run that has been replaced says nothing, and changes nothing', async () => {
  const { pipeline, recognition, told, questions } = playedComputer();
  await pipeline.start();
  const old = recognition();
  // The old controller never finishes stopping, so its forwarder is never disposed; the silence
  // below must come from isLive alone.
  old.stop.mockReturnValue(new Promise(() => {}));
  // Going to preview and back wires a second run, and only that makes isLive false for the first.
  pipeline.setMode('preview');
  pipeline.setMode('stt');
  old.say('interviewer', '太晚了。');
  old.options.onStatus('ready', 'interviewer');
  old.options.onAbort?.('ended', undefined);
  await old.options.credentials('interviewer', 'start');
  expect(['stt:transcript', 'stt:status', 'stt:error'].flatMap(told)).toEqual([]);
  expect(questions.setTurnConfig).not.toHaveBeenCalled();
});

test('recognition counts as connected by the interviewer, and not beyond the stop', async () => {
  const { pipeline, recognition } = playedComputer();
  await pipeline.start();
  // The microphone's lane doesn't count, however ready it is.
  recognition().options.onStatus('ready', 'me');
  expect(pipeline.state.sttConnected).toBe(false);
  recognition().options.onStatus('failover', 'interviewer');
  expect(pipeline.state.sttConnected).toBe(true);
  await pipeline.stop();
  expect(pipeline.state.sttConnected).toBe(false);
});

test("each channel listens by its own credentials, and the questions by the interviewer's", async () => {
  const { pipeline, recognition, system, clock, questions } = playedComputer();
  await pipeline.start();
  system.credentials.policy = { ...system.credentials.policy, keepAliveMs: 1000 };
  await recognition().options.credentials('me', 'start');
  await clock.advance(2500);
  // In 2500 ms a keep-alive each 1000 ms falls due twice, and only on the channel whose
  // credentials set that policy.
  expect(recognition().keepAlive.mock.calls).toEqual([['me'], ['me']]);
  expect(questions.setTurnConfig).not.toHaveBeenCalled();
  await recognition().options.credentials('interviewer', 'start');
  expect(questions.setTurnConfig).toHaveBeenCalledOnce();
});

// Each row gives the mode, the kind of abort, the server's code and the codes told. A takeover
// yields an empty list in both modes.
test.each([
  ['stt', 'ended', undefined, ['STT_INTERVIEW_ENDED']],
  ['stt', 'ended', 'INTERVIEW_TAKEN_OVER', []],
  ['stt', 'auth-expired', 'SESSION_REPLACED', ['login SESSION_REPLACED']],
  ['practice', 'auth-expired', undefined, ['AUTH_EXPIRED']],
  ['practice', 'ended', 'INTERVIEW_NOT_FOUND', ['INTERVIEW_NOT_FOUND']],
  ['practice', 'ended', 'INTERVIEW_TAKEN_OVER', []],
] as const)('%s, aborted as %s with %s, tells %j', async (mode, kind, errorCode, codes) => {
  const { pipeline, recognition, live, told } = playedComputer();
  const logins: object[] = [];
  // The prefix tells a lost login apart from an error sent to a window, as both lists are joined
  // below.
  live.onAuthExpired((code) => logins.push({ code: `login ${code}` }));
  await pipeline.start({ mode });
  recognition().options.onAbort?.(kind, errorCode);
  // toMatchObject also compares the length of arrays, so an empty list proves that nothing was
  // told.
  expect([...logins, ...told('stt:error'), ...told('practice:capture-error')]).toMatchObject(
    codes.map((code) => ({ code })),
  );
});

test('an output that stalls is told after 15 s, but not of the time of a pause', async () => {
  const { pipeline, runs, system, clock, told } = playedComputer();
  const flowing = () => told('audio:interviewer-frames');
  // Capture starts, but its data callback is never registered, so no chunk arrives.
  system.module = (capture) => Object.assign(capture, { onAudioData() {} });
  await pipeline.start();
  await clock.advance(15_000);
  expect([flowing(), pipeline.state.interviewerFramesFlowing]).toEqual([
    [{ flowing: false }],
    false,
  ]);
  // Resuming starts the watch anew, which takes the warning back: hence the flowing: true below.
  runs.pause();
  runs.resume();
  // 14 s stay below the limit of 15 s. The pause then stops the checks, so another 60 s add no
  // warning.
  await clock.advance(14_000);
  runs.pause();
  await clock.advance(60_000);
  expect(flowing()).toEqual([{ flowing: false }, { flowing: true }]);
});

test('a pause hears nothing from its first moment on, and ends the sessions if it lasts', async () => {
  const { pipeline, runs, recognition, sound, clock } = playedComputer();
  await pipeline.start();
  sound.play({ interviewer: INTERVIEW_FILES.interviewer ?? '' });
  await clock.advance(2000);
  const { frames, pause, resume } = recognition();
  // Counts the interviewer's frames that reach the controller within the given time.
  const heardIn = async (ms: number) => {
    const before = frames.interviewer;
    await clock.advance(ms);
    return frames.interviewer - before;
  };
  const heard: number[] = [];
  // 900 ms is a pause taken back in time; 1000 ms just reaches the moment at which the sessions
  // end.
  for (const pauseMs of [900, 1000]) {
    runs.pause();
    heard.push(await heardIn(pauseMs));
    expect(pause).toHaveBeenCalledTimes(pauseMs === 1000 ? 1 : 0);
    runs.resume();
    heard.push(await heardIn(500));
  }
  // Half a second brings 5 frames after both pauses, and none come during them.
  expect(heard).toEqual([0, 5, 0, 5]);
  expect(resume).toHaveBeenCalled();

  runs.pause();
  await pipeline.stop();
  // Stopping within the second clears the waiting timer: nothing is left on the clock, and pause
  // still has its one call from the loop.
  expect([clock.waiting, pause.mock.calls.length]).toEqual([0, 1]);
});

test('a practice hears the microphone alone, and silence while it is not listening', async () => {
  const { pipeline, recognition, sound, clock, told } = playedComputer();
  await pipeline.start({ mode: 'practice' });
  sound.play({ candidate: INTERVIEW_FILES.interviewer ?? '' });
  pipeline.setPracticeListening(false);
  await clock.advance(1900);
  expect([told('practice:speech-edge'), told('audio:output-level')]).toEqual([[], []]);
  // The level is still shown while not listening: 1900 ms give 19 values, one for each 100 ms.
  expect(told('practice:mic-level')).toHaveLength(19);

  pipeline.setPracticeListening(true);
  await clock.advance(1500);
  recognition().say('me', '我叫林远。');
  // The gap must not show up among the transcripts, where only the sentence is expected.
  recognition().options.onEvent('me', { type: 'gap', seconds: 3 });
  recognition().options.onStatus('disabled', 'me');
  expect(told('practice:speech-edge')[0]).toMatchObject({ active: true });
  expect(told('practice:transcript')).toMatchObject([sentence('我叫林远。')]);
  expect(told('practice:capture-error')).toEqual([{ code: 'STT_UNAVAILABLE' }]);
});

test('a practice does not start without its microphone', async () => {
  const { pipeline, sound, told } = playedComputer();
  sound.occupy('built-in-microphone');
  expect(await pipeline.start({ mode: 'practice' })).toBe(false);
  expect(told('practice:capture-error')).toEqual([{ code: 'INPUT_CAPTURE_FAILED' }]);
});

test('one report holds all runs of an interview, with the token that the stop has forgotten', async () => {
  const { pipeline, usage, sendReport, recognition } = playedComputer();
  await pipeline.start();
  recognition().say('interviewer', '第一句。');
  pipeline.setMode('preview');
  pipeline.setMode('stt');
  recognition().say('interviewer', '第二句。');
  // Prepared before the stop, while the token is still there, and sent after it.
  const send = usage.prepareReport(INTERVIEW_ID);
  await pipeline.stop();
  send();
  const [report] = sendReport.mock.lastCall ?? [];
  expect(report).toMatchObject({ token: 'token', latency: { interviewId: INTERVIEW_ID } });
  // The usage is a promise because a run hands it over only once its controller has stopped. Both
  // runs are summed in one item.
  expect(await report?.usage?.usage).toMatchObject([{ tasks: 2, billedSeconds: 20 }]);
  expect(report?.usage?.stats?.sentences.interviewer).toBe(2);
});

test('a kept login serves one report, which quitting awaits for 1.5 s', async () => {
  const { pipeline, usage, sendReport, clock } = playedComputer();
  // With no run so far the report is empty and skipped, so it doesn't count in the single call
  // expected below.
  usage.prepareReport(INTERVIEW_ID, { skipIfEmpty: true })();
  await pipeline.start();
  await pipeline.stop({ keepReportAuth: true });
  // A report that never arrives shows that quitting gives up on it instead of hanging.
  sendReport.mockReturnValue(new Promise(() => {}));
  usage.prepareReport(INTERVIEW_ID)();
  // The first report has used up the kept login, so this one sends nothing.
  usage.prepareReport(INTERVIEW_ID)();
  expect(sendReport).toHaveBeenCalledOnce();

  const done = vi.fn();
  void usage.waitForPendingReport().then(done);
  // One millisecond before the limit the wait must still hold.
  await clock.advance(1499);
  expect(done).not.toHaveBeenCalled();
  await clock.advance(1);
  expect(done).toHaveBeenCalled();
});

test("a trace stays in its folder, whatever the interview's id", async () => {
  const folder = mkdtempSync(join(tmpdir(), 'trace-'));
  onTestFinished(() => rm(folder, { recursive: true, force: true, maxRetries: 5 }));
  const env = { QUORVEL_STT_DEBUG: '1', QUORVEL_STT_TRACE_DIR: join(folder, 'traces') };
  const { pipeline, live } = playedComputer({ env });
  // Dots and slashes are dropped from the folder's name, which leaves 'out_side-1' before the
  // random part.
  live.set('token', '../out_side-1');
  await pipeline.start();
  await pipeline.stop();
  // The trace is written without the stop waiting for it, so the folder is polled until the file
  // is there.
  await expect
    .poll(() => readdirSync(folder, { recursive: true }).join())
    .toMatch(/^traces,traces.out_side-1-[\da-f-]{36},.*trace\.json/);
});

test('with the experiment on, a text of the microphone over no proven voice becomes a gap', async () => {
  const env = { QUORVEL_STT_NATIVE_ECHO: '1', QUORVEL_STT_SOURCE_EXPERIMENT: '1' };
  const { pipeline, recognition, clock, told } = playedComputer({ env });
  await pipeline.start();
  recognition().say('me', '这是谁说的？');
  await clock.advance(2000);
  expect(told('stt:transcript').at(-1)).toMatchObject({ reason: 'unconfirmed-speaker' });
  await pipeline.stop();
  // Nothing may remain scheduled once the run has been wound down.
  expect(clock.waiting).toBe(0);
});

test('a held sentence that the stop itself lets go is shown, and asks no question', async () => {
  const { pipeline, recognition, told, questions } = playedComputer();
  await pipeline.start();
  // The clock isn't advanced here, so no timer can release the sentence; the flush after the
  // controller's stop has to.
  recognition().stop.mockImplementation(async () => {
    recognition().say('interviewer', '我的意思是你负责哪一块？');
    return [];
  });
  await pipeline.stop();
  expect(told('stt:transcript')).toMatchObject([sentence('我的意思是你负责哪一块？')]);
  expect(questions.onTranscript).not.toHaveBeenCalled();
});
