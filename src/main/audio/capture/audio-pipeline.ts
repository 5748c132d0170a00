import type { AudioMode, AudioState, DeviceKind, SttErrorEvent } from '#shared/audio/capture';
import type { AudioStopOptions } from '../../activity/live-context';
import type { AudioPipelineOptions, CaptureContext } from './context';
import { attempt, CaptureDevices } from './devices';
import { captureErrorOf, captureFailures } from './failures';
import type { LoadedCapture } from './native-module';
import { RunningCapture } from './running-capture';

export interface AudioStartConfig {
  mode?: AudioMode;
  /** Without it, a fresh start takes the default device, and running capture keeps its own. */
  inputDeviceUid?: string | undefined;
  outputDeviceUid?: string | undefined;
  /** For a preview before a practice, which works also where no output can be heard. */
  micOnly?: boolean | undefined;
}

interface Loaded extends Pick<LoadedCapture, 'makeEchoProcessor'> {
  readonly devices: CaptureDevices;
}

type State =
  | { kind: 'stopped' }
  /** The start waits for the user's permission, or for the ambient sound to fade. */
  | ({ kind: 'starting' } & Loaded)
  | ({ kind: 'running'; capture: RunningCapture } & Loaded);

/**
 * Captures the sound for a live interview, a practice or a preview of the levels; nothing else
 * opens the devices. When a stop or another start comes while a start still waits, the waiting one
 * finds its devices released and gives up without an error.
 */
export class AudioPipeline {
  readonly #context: CaptureContext;
  #state: State = { kind: 'stopped' };

  constructor(options: AudioPipelineOptions) {
    this.#context = {
      ...options,
      status: {
        mode: 'stt',
        uids: { input: '', output: '' },
        micIssue: null,
        lastCaptureError: null,
        practiceListening: true,
      },
    };
  }

  get state(): AudioState {
    const { status, runs } = this.#context;
    return {
      micIssue: status.micIssue,
      running: this.#state.kind === 'running',
      mode: status.mode,
      inputUid: status.uids.input,
      outputUid: status.uids.output,
      lastCaptureError: status.lastCaptureError,
      sttConnected: runs.interviewerConnected,
      interviewerFramesFlowing: runs.interviewerFramesFlowing,
    };
  }

  /** Says whether capture runs. `lastCaptureError` tells why not, or why one side is missing. */
  start(config: AudioStartConfig = {}): Promise<boolean> {
    const { status } = this.#context;
    const state = this.#state;
    if (state.kind !== 'running') status.lastCaptureError = null;
    // A practice must not hear the system output, so it can't take a preview's capture over.
    else if (status.mode !== 'preview' || config.mode !== 'practice') {
      return this.#startWhileRunning(state.capture, config);
    }
    return this.#startAfresh(config);
  }

  /** Begins or ends recognition while the devices stay open. */
  setMode(mode: AudioMode): void {
    const { status, runs } = this.#context;
    const state = this.#state;
    const from = status.mode;
    if (state.kind !== 'running' || mode === from) return;
    if (mode === 'practice' || from === 'practice') {
      console.warn(`[AudioPipeline] setMode: refusing ${from} → ${mode}`);
      return;
    }
    if (mode === 'preview') runs.teardown();
    else if (!this.#wire(mode, state)) {
      console.log('[AudioPipeline] setMode: wireSttV2 failed, keeping preview mode');
      return;
    }
    status.mode = mode;
    console.log(`[AudioPipeline] Mode: ${from} → ${mode}`);
  }

  async switchDevice(kind: DeviceKind, uid: string): Promise<boolean> {
    return this.#state.kind === 'running' && this.#state.capture.switchDevice(kind, uid);
  }

  setPracticeListening(on: boolean): void {
    this.#context.status.practiceListening = on;
  }

  /** Ends capture at once. Completes when recognition has delivered its last words. */
  async stop(options: AudioStopOptions = {}): Promise<void> {
    const { status, live, runs } = this.#context;
    void this.#signalCapture(false);
    status.micIssue = null;
    // The login goes first: sentences that the teardown still releases must not ask for answers.
    live.stop(options);
    this.#release();
    runs.dismissRetiredQuestions();
    status.mode = 'stt';
    status.uids = { input: '', output: '' };
    console.log('[AudioPipeline] Stopped');
    await runs.usage.settled();
  }

  async #startAfresh(config: AudioStartConfig): Promise<boolean> {
    const { status, live, loadCapture } = this.#context;
    const { mode = 'stt', inputDeviceUid = '', outputDeviceUid = '' } = config;
    this.#release();
    status.mode = mode;
    status.uids = { input: inputDeviceUid, output: outputDeviceUid };

    const module = loadCapture();
    if (!module) return this.#fail(captureFailures.noModule());
    const devices = new CaptureDevices(module.capture, this.#context.clock);
    const loaded = { devices, makeEchoProcessor: module.makeEchoProcessor };
    this.#state = { kind: 'starting', ...loaded };

    const obstacle = await this.#prepare(devices);
    if (devices.isReleased) return abandoned('during microphone permission');
    if (obstacle) return this.#fail(obstacle);
    await this.#signalCapture(true);
    if (devices.isReleased) return abandoned('while muting background sound');

    if (!this.#wire(mode, loaded)) {
      this.#release();
      void this.#signalCapture(false);
      return false;
    }
    const capture = new RunningCapture(this.#context, devices);
    this.#state = { kind: 'running', capture, ...loaded };
    live.beginRounds();
    const failure = await capture.open(config);
    if (devices.isReleased) return abandoned('while opening the devices');
    return failure ? this.#fail(failure) : true;
  }

  /** Gets the module and the permission ready. Gives the failure that stands in the way, if any. */
  async #prepare(devices: CaptureDevices): Promise<SttErrorEvent | undefined> {
    const { platform, requestPermission } = this.#context;
    const { capture } = devices;
    if (!(await attempt(() => capture.initialize()))) return captureFailures.notInitialized();
    if (devices.isReleased) return undefined;
    try {
      const permission = await requestPermission('microphone');
      if (permission.shouldBlock) return captureFailures.micRefused(permission);
      if (platform !== 'win32' || devices.isReleased) return undefined;
      const switches = await capture.checkPermissions?.();
      return switches?.microphone === false ? captureFailures.micSwitchedOff() : undefined;
    } catch {
      return captureFailures.micUnchecked();
    }
  }

  async #startWhileRunning(capture: RunningCapture, config: AudioStartConfig): Promise<boolean> {
    const { status } = this.#context;
    const { mode = status.mode } = config;
    if (mode === 'preview' && status.mode !== 'preview') {
      const running = status.mode === 'stt' ? 'STT' : 'practice';
      console.log(`[AudioPipeline] ignoring preview request — ${running} already running`);
    } else if (mode !== status.mode) {
      if (status.mode === 'preview') this.setMode(mode);
      else console.warn(`[AudioPipeline] refusing mode switch ${status.mode} → ${mode}`);
      if (status.mode !== mode) return false;
    }

    const isCurrent = () => this.#state.kind === 'running' && this.#state.capture === capture;
    const asked = { input: config.inputDeviceUid, output: config.outputDeviceUid };
    for (const kind of ['input', 'output'] as const) {
      const uid = asked[kind];
      if (uid === undefined || (await capture.switchDevice(kind, uid))) continue;
      if (isCurrent()) status.lastCaptureError = captureErrorOf(capture.failureOf(kind));
    }
    return isCurrent();
  }

  #wire(mode: AudioMode, { devices, makeEchoProcessor }: Loaded): boolean {
    const { runs, status } = this.#context;
    const sources = { rates: devices.rates, makeEchoProcessor };
    if (mode === 'preview') return true;
    if (mode === 'practice') {
      status.practiceListening = true;
      return runs.wirePractice(sources);
    }
    if (!runs.wireLive(sources)) return false;
    if (devices.hasFailed('input')) runs.noteMicUnavailable(true);
    return true;
  }

  #fail(failure: SttErrorEvent): false {
    const { status, live, notifyMainWindow } = this.#context;
    this.#release();
    status.lastCaptureError = captureErrorOf(failure);
    void this.#signalCapture(false);
    live.notify('stt:error', failure);
    if (status.mode === 'practice')
      notifyMainWindow('practice:capture-error', { code: failure.code });
    return false;
  }

  #release(): void {
    const { status, runs } = this.#context;
    const state = this.#state;
    this.#state = { kind: 'stopped' };
    // A preview that ran has said which device it lacks, and not why a later start fails.
    if (state.kind === 'running' && status.mode === 'preview') status.lastCaptureError = null;
    if (state.kind === 'running') state.capture.stop();
    if (state.kind !== 'stopped') state.devices.release();
    runs.teardown();
  }

  #signalCapture(running: boolean): Promise<void> {
    return attempt(() => this.#context.onCapture(running));
  }
}

function abandoned(when: string): false {
  console.warn(`[AudioPipeline] start aborted: capture replaced ${when}`);
  return false;
}
