/*
 * Sets up the real AudioPipeline, RecognitionRuns and UsageBook over played devices, with one fake
 * clock for them all. Recognition, questions, the model host, permissions and the sending of
 * reports are doubles. A test moves the devices through `sound` and `system`, answers as
 * recognition through `say`, and reads the outcome from the spies, the frame counts and `told`.
 */
import { onTestFinished, vi } from 'vitest';
import type { SttChannel } from '#shared/audio/channel';
import type { PermissionCheckResult } from '#shared/permissions/permission';
import { DEFAULT_STT_POLICY, type SttCredentials } from '#shared/recognition/credentials';
import type { SttUsageItem } from '#shared/recognition/usage';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { PlayedAudioCapture } from '../../../../stand-ins/capture/audio-capture';
import { EchoEvidence } from '../../../../stand-ins/capture/echo-evidence';
import { SoundSystem } from '../../../../stand-ins/capture/sound-system';
import { LiveContext } from '../../activity/live-context';
import type { QuestionWiring } from '../../questions/index';
import type { SttController, SttControllerOptions } from '../../recognition/index';
import { AudioPipeline } from '../capture/audio-pipeline';
import type { AudioCapture } from '../capture/native-module';
import { RecognitionRuns } from '../runs/recognition-runs';
import { UsageBook, type UsageReport } from '../runs/usage-book';

export const INTERVIEW_ID = '5b0c6d3e-6f0a-4a57-9a53-0d0f6c1f2a11';

const GRANTED: PermissionCheckResult = { granted: true, status: 'granted' };

/** Recognition that only notes what it is given. The test speaks for it through `options`. */
function playedRecognition(options: SttControllerOptions) {
  // What `stop` gives as the run's usage, the same for every run.
  const usage = [{ channel: 'me', provider: 'stream-a', model: 'm', tasks: 1, billedSeconds: 10 }];
  return {
    options,
    frames: { interviewer: 0, me: 0 },
    // Counts the frames of each channel and keeps none of them.
    send(channel: SttChannel) {
      this.frames[channel]++;
    },
    // The text is also the sentence's key, so saying the same text twice repeats the key.
    say(channel: SttChannel, text: string) {
      options.onEvent(channel, {
        type: 'sentence',
        sentenceKey: text,
        text,
        beginMs: 0,
        endMs: 900,
      });
    },
    keepAlive: vi.fn(),
    setSpeechActive() {},
    noteRawAudio() {},
    noteDeviceUnavailable: vi.fn(),
    abortAll: vi.fn(),
    async start() {},
    pause: vi.fn(async () => {}),
    resume: vi.fn(async () => {}),
    stop: vi.fn(async () => usage as SttUsageItem[]),
  };
}

function playedQuestions() {
  // These do nothing and can't be asserted on, unlike the spies below. Building them from names
  // loses their types, hence the cast in `wireQuestions`.
  const names = ['start', 'pause', 'resume', 'retire', 'dispose', 'onMeSpeech'] as const;
  return {
    ...Object.fromEntries(names.map((name) => [name, () => {}])),
    onInterviewerSpeech: vi.fn(),
    onTranscript: vi.fn(),
    setTurnConfig: vi.fn(),
  };
}

/** The owner of capture on a computer whose devices a test moves. Nothing plays at first. */
export function playedComputer({ platform = 'darwin', env = {} as NodeJS.ProcessEnv } = {}) {
  // Must run inside a test, since `onTestFinished` has nothing to attach to elsewhere. It gives
  // the console back afterwards.
  for (const level of ['log', 'warn', 'error'] as const) {
    const silenced = vi.spyOn(console, level).mockImplementation(() => {});
    onTestFinished(() => silenced.mockRestore());
  }
  const clock = new FakeClock();
  const sound = new SoundSystem(clock);
  sound.play({});
  const events: { name: string; payload: unknown }[] = [];
  // Keeps the first payload value only. The main window, all windows and `live` share this
  // function, so `told` doesn't show which way an event came.
  const notify = (name: string, ...[payload]: readonly unknown[]) =>
    void events.push({ name, payload });
  const live = Object.assign(new LiveContext(), { notify });
  const captures: AudioCapture[] = [];
  const recognitions: ReturnType<typeof playedRecognition>[] = [];
  const questions = playedQuestions();
  // Read anew at each call, not copied, so a test can change a field after the computer is built.
  // With `screen` replaced, for instance, the next permission check gives the new answer.
  const system = {
    /** Gives what the owner gets of each capture object. */
    module: (capture: AudioCapture): AudioCapture | undefined => capture,
    microphone: async () => GRANTED,
    screen: GRANTED,
    credentials: {
      provider: 'stream-b',
      policy: DEFAULT_STT_POLICY,
      maxSentenceSilenceMs: null,
      turn: {},
      metrics: { upload: false },
    } as SttCredentials,
  };
  const onCapture = vi.fn(async (_running: boolean) => {});
  const sendReport = vi.fn(async (_report: UsageReport) => {});
  const usage = new UsageBook(live, clock, sendReport);
  const ground = { clock, platform, live, notifyMainWindow: notify };
  // Takes frames and never answers with a probability. As `setVadListener` below drops its
  // listener, no verdict of a model reaches a run.
  const host = {
    degraded: true,
    pushFrame() {},
    reset() {},
    turnProb: async () => null,
  };
  const runs = new RecognitionRuns(
    {
      ...ground,
      backgroundClock: clock,
      isPackaged: false,
      env,
      host: () => host,
      async warmUpHost() {},
      setVadListener() {},
      autoTrigger() {},
      // Gives the same credentials for any interview, channel or reason, looked up when they are
      // asked for and not when the run is wired.
      credentialsFor: () => async () => system.credentials,
      wireQuestions: () => questions as unknown as QuestionWiring,
      // Each controller is kept in order of creation, and the run gets the very object that the
      // test later reads through `recognition()`.
      createController(options) {
        recognitions.push(playedRecognition(options));
        return recognitions.at(-1) as unknown as SttController;
      },
    },
    usage,
  );
  const pipeline = new AudioPipeline({
    ...ground,
    runs,
    onCapture,
    notifyAllWindows: notify,
    checkPermission: () => system.screen,
    requestPermission: () => system.microphone(),
    loadCapture() {
      // A new object per load, on the same sound system. The spies still call through, so the
      // capture works as usual while its calls are counted.
      const played = new PlayedAudioCapture(sound);
      vi.spyOn(played, 'dispose');
      vi.spyOn(played, 'startInputCapture');
      // Noted before `system.module` decides, so `captures` also holds one that the owner never
      // gets. When `module` gives undefined, so does the load.
      captures.push(played);
      const capture = system.module(played);
      return capture && { capture, makeEchoProcessor: () => new EchoEvidence() };
    },
  });
  // Done before any test code runs, because UsageBook sends a report only if it finds a token for
  // the interview; otherwise it just logs the latency.
  live.set('token', INTERVIEW_ID);

  // `recognition()` has something to give only after a run has created its controller. `told`
  // wraps each payload, so that one which is itself a list stays a single entry.
  return {
    clock,
    sound,
    system,
    live,
    pipeline,
    runs,
    usage,
    captures,
    questions,
    onCapture,
    sendReport,
    /** The recognition of the newest run. */
    recognition: () => recognitions.at(-1) as ReturnType<typeof playedRecognition>,
    /** What the windows were told under a name. */
    told: (wanted: string) =>
      events.flatMap(({ name, payload }) => (name === wanted ? [payload] : [])),
  };
}
