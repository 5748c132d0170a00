import { expect, test, vi } from 'vitest';
import { permissionVerdict } from '#shared/permissions/verdict';
import { INTERVIEW_FILES } from '../../../../stand-ins/capture/recording';
import { INTERVIEW_ID, playedComputer } from '../testing/played-computer';
import { type AudioCapture, loadCapture, nativeModulePaths } from './native-module';

vi.mock('electron', () => ({}));

type Computer = ReturnType<typeof playedComputer>;

const denied = permissionVerdict('darwin', 'microphone', 'denied');
const having = (differs: Partial<AudioCapture>) => (capture: AudioCapture) =>
  Object.assign(capture, differs);

/** A module whose every answer comes 30 ms later. */
const slowly =
  ({ clock }: Computer) =>
  (capture: AudioCapture) =>
    new Proxy(capture, {
      get:
        (_, name: 'dispose') =>
        (...args: []) => {
          const answer = capture[name](...args);
          return new Promise((resolve) => clock.setTimeout(() => resolve(answer), 30));
        },
    });

test('an interview is heard on both sides, each at its own rate, until the stop', async () => {
  const computer = playedComputer();
  const { pipeline, sound, clock, recognition, told, onCapture } = computer;
  computer.system.module = slowly(computer);
  const started = pipeline.start({
    inputDeviceUid: 'headset-microphone',
    outputDeviceUid: 'headset',
  });
  await clock.advance(500);
  expect(await started).toBe(true);
  sound.play(INTERVIEW_FILES);
  await clock.advance(11_900);
  // The question takes 4 s and the answer 5.3 s, each with its pre-roll and its hangover.
  expect(recognition().frames.interviewer / 10).toBeCloseTo(5.4, 0);
  expect(recognition().frames.me / 10).toBeCloseTo(6.6, 0);
  expect(told('audio:speaking-side')[0]).toEqual({ speaker: 'interviewer' });

  await pipeline.stop();
  await clock.advance(30);
  expect(onCapture.mock.calls).toEqual([[true], [false]]);
  expect(pipeline.state).toMatchObject({ running: false, inputUid: '', outputUid: '' });
  expect(clock.waiting).toBe(0);
});

test.each<[string, string, string, (computer: Computer) => unknown]>([
  ['NATIVE_MODULE', 'input', 'darwin', ({ system }) => Object.assign(system, { module: () => {} })],
  [
    'INIT_FAIL',
    'input',
    'darwin',
    ({ system }) => Object.assign(system, { module: having({ initialize: () => false }) }),
  ],
  [
    'PERMISSION_MIC',
    'input',
    'darwin',
    ({ system }) => Object.assign(system, { microphone: async () => denied }),
  ],
  ['PERMISSION_MIC', 'input', 'win32', ({ sound }) => sound.allowMicrophone(false)],
  [
    'PERMISSION_CHECK',
    'input',
    'darwin',
    ({ system }) => Object.assign(system, { microphone: () => Promise.reject() }),
  ],
  ['OUTPUT_CAPTURE_FAILED', 'output', 'darwin', ({ sound }) => sound.occupy('built-in-speakers')],
  [
    'PERMISSION_SCREEN',
    'output',
    'darwin',
    ({ sound, system }) => [
      sound.occupy('built-in-speakers'),
      Object.assign(system, { screen: denied }),
    ],
  ],
])('a start fails with %s of the %s on %s', async (code, kind, platform, breakIt) => {
  const computer = playedComputer({ platform });
  const { pipeline, told, clock, onCapture } = computer;
  breakIt(computer);
  expect(await pipeline.start()).toBe(false);
  const message = expect.not.stringContaining('。；');
  expect(told('stt:error')).toMatchObject([{ code, message }]);
  expect([clock.waiting, onCapture.mock.lastCall]).toEqual([0, [false]]);
  await pipeline.stop();
  expect(pipeline.state.lastCaptureError).toMatchObject({ code, kind });
});

test.each([
  ['stt', 'stt:error'],
  ['practice', 'practice:capture-error'],
] as const)('without a login, %s opens nothing', async (mode, event) => {
  const { pipeline, live, told, captures } = playedComputer();
  live.dropLogin();
  expect(await pipeline.start({ mode })).toBe(false);
  expect(told(event)).toMatchObject([{ code: 'STT_CONFIG' }]);
  expect(captures[0]?.startInputCapture).not.toHaveBeenCalled();
});

test('a start that waits for the permission gives way to the next, and releases its capture', async () => {
  const { pipeline, system, captures, told } = playedComputer();
  let answer = () => {};
  const prompt = new Promise<void>((resolve) => {
    answer = resolve;
  });
  system.microphone = () => prompt.then(() => system.screen);
  const starts = [pipeline.start({ mode: 'preview' }), pipeline.start({ mode: 'preview' })];
  expect(captures[0]?.dispose).toHaveBeenCalledOnce();
  answer();
  expect(await Promise.all(starts)).toEqual([false, true]);
  expect(told('stt:error')).toEqual([]);
});

test('a stop at any moment of a start leaves nothing open, and tells no failure', async () => {
  for (let stopAtMs = 0; stopAtMs < 240; stopAtMs += 30) {
    const computer = playedComputer();
    const { pipeline, clock, told } = computer;
    computer.system.module = slowly(computer);
    const started = pipeline.start();
    await clock.advance(stopAtMs);
    void pipeline.stop();
    await clock.advance(500);
    expect([await started, clock.waiting, told('stt:error')]).toEqual([false, 0, []]);
  }
});

test.each([
  ['preview', 'stt', true, 'stt', 1],
  ['preview', 'practice', true, 'practice', 2],
  ['stt', 'preview', true, 'stt', 1],
  ['practice', 'preview', true, 'practice', 1],
  ['stt', 'practice', false, 'stt', 1],
  ['practice', 'stt', false, 'practice', 1],
] as const)(
  'while %s runs, a start of %s gives %s and %s',
  async (first, next, ok, mode, loads) => {
    const { pipeline, captures } = playedComputer();
    await pipeline.start({ mode: first });
    expect(await pipeline.start({ mode: next, inputDeviceUid: '' })).toBe(ok);
    expect(pipeline.state).toMatchObject({ running: true, mode });
    expect(captures).toHaveLength(loads);
    expect(captures.at(-1)?.startInputCapture).toHaveBeenCalledOnce();
  },
);

test('a stop ends the requests of its interview, and keeps the login only where asked', async () => {
  const { pipeline, live } = playedComputer();
  const request = new AbortController();
  const kept = { interviewId: INTERVIEW_ID, token: 'token' };
  await pipeline.start();
  live.answerAborts.set(live.nextRound(), request);
  await pipeline.stop({ keepQASaveAuth: true, keepReportAuth: true });
  expect([request.signal.aborted, live.currentRound, live.authToken]).toEqual([true, 0, undefined]);
  expect(live.stoppedReportAuth).toEqual(kept);
  await pipeline.stop({ keepQASaveAuth: true });
  expect(live.stoppedQASaveAuth).toEqual({ ...kept, knowledgeManaged: false });

  live.set('token', INTERVIEW_ID);
  live.authExpiredTerminated = true;
  await pipeline.stop({ keepQASaveAuth: true, keepReportAuth: true });
  expect([live.stoppedQASaveAuth, live.stoppedReportAuth]).toEqual([undefined, undefined]);
});

test('a knowledge scope that is not ours changes nothing', () => {
  const { live } = playedComputer();
  const scope = { protocolVersion: 2, ownerId: INTERVIEW_ID };
  expect(() => live.set('other', INTERVIEW_ID, scope)).toThrow('KNOWLEDGE_SCOPE_INVALID');
  expect([live.authToken, live.audioContextRevision]).toEqual(['token', 1]);
});

test('only a development build loads the module that its environment names, and last', () => {
  const build = {
    resourcesPath: '/res',
    coreFolder: '/app/dist/main',
    env: { NATIVE_MODULE_PATH: '/x' },
  };
  expect(nativeModulePaths({ ...build, isPackaged: false }).at(-1)).toBe('/x');
  expect(nativeModulePaths({ ...build, isPackaged: true })).not.toContain('/x');
});

test('an echo processor is used only in the version that can judge a block again', () => {
  playedComputer();
  const dispose = vi.fn();
  const factoryOf = (evidenceVersion: number) => {
    const EchoEvidence = Object.assign(
      class {
        dispose = dispose;
      },
      { evidenceVersion },
    );
    const load = () => ({ AudioCapture: Object, EchoEvidence }) as never;
    return loadCapture([{ path: '/module', load }])?.makeEchoProcessor;
  };
  expect(factoryOf(7)).toBeUndefined();
  expect(factoryOf(8)).toThrow('lacks cold-reference validation');
  expect(dispose).toHaveBeenCalledOnce();
});
