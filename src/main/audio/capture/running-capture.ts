import type { DeviceKind, SttErrorEvent } from '#shared/audio/capture';
import { MIC_POLL_MS, type MicIssueKind, micIssueAfterOpen } from '#shared/audio/mic-issue';
import { takeTurns } from '#shared/base/in-turn';
import { every } from '#shared/time/clock';
import { type CaptureContext, CHANNEL_OF } from './context';
import type { CaptureDevices } from './devices';
import { captureErrorOf, captureFailures } from './failures';
import { listenToBothSides, listenToPractice } from './intake';

const DEFAULT_DEVICE = '';

const named = (uid: string) => `'${uid || 'default'}'`;

/** Opens the devices of one capture, changes them, and brings a lost microphone back. */
export class RunningCapture {
  readonly #context: CaptureContext;
  readonly #devices: CaptureDevices;
  /** The opening, each switch and each look at the microphone. */
  readonly #inTurn = takeTurns();
  #stopMicPoll: (() => void) | undefined;

  constructor(context: CaptureContext, devices: CaptureDevices) {
    this.#context = context;
    this.#devices = devices;
  }

  /** Gives the failure that ends the start, if there is one. */
  open(): Promise<SttErrorEvent | undefined> {
    const isPractice = this.#context.status.mode === 'practice';
    return this.#inTurn(() => (isPractice ? this.#openForPractice() : this.#openBothSides()));
  }

  /** Where the device doesn't open, the default takes its place, and the answer is no. */
  switchDevice(kind: DeviceKind, uid: string): Promise<boolean> {
    return this.#inTurn(() => this.#switch(kind, uid));
  }

  /** What a start would say if this side didn't open. */
  failureOf(kind: DeviceKind): SttErrorEvent {
    const { platform, checkPermission } = this.#context;
    if (kind === 'input') return captureFailures.micClosed(platform);
    const screen = platform === 'darwin' ? checkPermission('screen').status : 'granted';
    if (screen !== 'granted') return captureFailures.screenRefused(screen);
    return captureFailures.outputClosed(platform);
  }

  stop(): void {
    this.#stopMicPoll?.();
  }

  async #openBothSides(): Promise<SttErrorEvent | undefined> {
    const { status, clock, live } = this.#context;
    const devices = this.#devices;
    listenToBothSides(this.#context, devices);
    const { input, output } = status.uids;

    const micOpened = await this.#open('input', input);
    const micCount = (await devices.list('input'))?.length ?? 0;
    if (devices.isReleased) return undefined;
    this.#setMicIssue(micIssueAfterOpen(micOpened, micCount));
    this.#stopMicPoll = every(clock, MIC_POLL_MS, () => this.#inTurn(() => this.#pollMic()));
    if (!micOpened) {
      // The questions can still be heard and answered.
      console.warn(`[AudioPipeline] startInputCapture returned false for uid=${named(input)}`);
      const failure = this.failureOf('input');
      status.lastCaptureError = captureErrorOf(failure);
      live.notify('stt:error', failure);
    }

    const outputOpened = await this.#open('output', output);
    if (devices.isReleased) return undefined;
    if (!outputOpened) {
      console.warn(`[AudioPipeline] startOutputCapture returned false for uid=${named(output)}`);
      return this.failureOf('output');
    }
    const { rates } = devices;
    console.log(`[AudioPipeline] native rates · input=${rates.input}Hz output=${rates.output}Hz`);
    console.log(
      `[AudioPipeline] Started mode=${status.mode} inputUid=${named(input)} outputUid=${named(output)}`,
    );
    return undefined;
  }

  async #openForPractice(): Promise<SttErrorEvent | undefined> {
    const { input } = this.#context.status.uids;
    listenToPractice(this.#context, this.#devices);
    if (!(await this.#open('input', input))) return captureFailures.practiceMicClosed();
    const rate = this.#devices.rates.input;
    console.log(
      `[AudioPipeline] Started mode=practice inputUid=${named(input)} (native ${rate}Hz, mic only)`,
    );
    return undefined;
  }

  async #switch(kind: DeviceKind, uid: string): Promise<boolean> {
    const { status } = this.#context;
    const devices = this.#devices;
    const listed = await devices.list(kind);
    if (devices.isReleased) return false;
    if (kind === 'output' && status.mode === 'practice') {
      status.uids.output = uid;
      return true;
    }
    if (listed) devices.noticeLoss(kind, listed);
    if (uid === status.uids[kind] && devices.isAlive(kind)) {
      this.#clearError(kind);
      return true;
    }

    const opened = await this.#open(kind, uid);
    const rate = devices.rates[kind];
    console.log(
      `[AudioPipeline] Switched ${kind} device to ${named(uid)} ok=${opened} (native ${rate}Hz)`,
    );
    const isHeard = opened || (uid !== DEFAULT_DEVICE && (await this.#open(kind, DEFAULT_DEVICE)));
    if (devices.isReleased) return false;
    if (isHeard) this.#clearError(kind);
    if (kind === 'input' && (isHeard || status.mode === 'stt')) {
      this.#setMicIssue(micIssueAfterOpen(isHeard, listed?.length ?? 0));
    }
    return opened;
  }

  async #pollMic(): Promise<void> {
    const { status } = this.#context;
    const devices = this.#devices;
    if (status.mode !== 'stt') return;
    const listed = await devices.list('input');
    if (!listed || devices.isReleased) return;
    const isLost = devices.noticeLoss('input', listed);
    if (isLost || listed.length === 0) this.#setMicIssue('not-found');
    devices.noticeStall('input');
    if (listed.length === 0 || devices.isOpen('input')) return;

    const chosen = listed.find(({ uid }) => uid === status.uids.input);
    const opened = await this.#open('input', chosen?.uid ?? DEFAULT_DEVICE);
    if (devices.isReleased) return;
    if (opened) this.#clearError('input');
    this.#setMicIssue(opened ? null : 'failed');
  }

  async #open(kind: DeviceKind, uid: string): Promise<boolean> {
    const { status, runs } = this.#context;
    const devices = this.#devices;
    if (devices.isReleased) return false;
    const hadFailed = devices.hasFailed(kind);
    status.uids[kind] = uid;
    return devices.open(kind, uid, () => {
      const hasFailed = devices.hasFailed(kind);
      if (kind === 'input' && (hadFailed || hasFailed)) runs.noteMicUnavailable(hasFailed);
      runs.pipelineOf(CHANNEL_OF[kind])?.resetSource(devices.rates[kind]);
    });
  }

  #clearError(kind: DeviceKind): void {
    const { status } = this.#context;
    if (status.lastCaptureError?.kind === kind) status.lastCaptureError = null;
  }

  #setMicIssue(issue: MicIssueKind | null): void {
    const { status, live } = this.#context;
    if (issue === status.micIssue) return;
    status.micIssue = issue;
    live.notify('audio:mic-issue', { issue, recovered: issue === null });
  }
}
