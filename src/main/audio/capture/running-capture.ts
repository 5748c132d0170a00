import type { AudioDevice, DeviceKind, SttErrorEvent } from '#shared/audio/capture';
import { MIC_POLL_MS, type MicIssueKind, micIssueAfterOpen } from '#shared/audio/mic-issue';
import { takeTurns } from '#shared/base/in-turn';
import { Timer } from '#shared/time/timer';
import { type CaptureContext, CHANNEL_OF } from './context';
import type { CaptureDevices } from './devices';
import { captureErrorOf, captureFailures } from './failures';
import { listenToBothSides, listenToPractice } from './intake';

const DEFAULT_DEVICE = '';

/** Several chunks long. A device that is pulled out gives none any more. */
const JUST_HEARD_MS = 200;

const named = (uid: string) => `'${uid || 'default'}'`;

/** What to open for a choice, in this order. A list that is empty or lacking tells nothing. */
function candidatesFor(chosen: string, listed: readonly AudioDevice[] = []): string[] {
  const isGone = listed.length > 0 && !isIn(listed, chosen);
  return isGone || chosen === DEFAULT_DEVICE ? [DEFAULT_DEVICE] : [chosen, DEFAULT_DEVICE];
}

const isIn = (listed: readonly AudioDevice[], wanted: string): boolean =>
  listed.some(({ uid }) => uid === wanted);

/**
 * Opens the devices of one capture, changes them, and brings lost ones back. Where the chosen device
 * can't be had, the default takes its place until it is there again.
 */
export class RunningCapture {
  readonly #context: CaptureContext;
  readonly #devices: CaptureDevices;
  readonly #chosen: Record<DeviceKind, string>;
  /** Whether the chosen device was in the last list. */
  readonly #isListed = { input: false, output: false };
  /** The opening, each switch and each look at the devices. */
  readonly #inTurn = takeTurns();
  readonly #nextLook: Timer;

  constructor(context: CaptureContext, devices: CaptureDevices) {
    this.#context = context;
    this.#devices = devices;
    this.#chosen = { ...context.status.uids };
    this.#nextLook = new Timer(context.clock);
  }

  /** Gives the failure that ends the start, if there is one. */
  open({ micOnly = false }): Promise<SttErrorEvent | undefined> {
    const isPractice = this.#context.status.mode === 'practice';
    return this.#inTurn(() => (isPractice ? this.#openForPractice() : this.#openSides(micOnly)));
  }

  /** Where the device doesn't open, the default takes its place, and the answer is no. */
  switchDevice(kind: DeviceKind, uid: string): Promise<boolean> {
    return this.#inTurn(() => this.#switch(kind, uid));
  }

  /** Why this side doesn't hear the device that was chosen. */
  failureOf(kind: DeviceKind): SttErrorEvent {
    const { platform, checkPermission } = this.#context;
    if (this.#devices.isOpen(kind)) return captureFailures.replaced(kind);
    if (kind === 'input') return captureFailures.micClosed(platform);
    const screen = platform === 'darwin' ? checkPermission('screen').status : 'granted';
    if (screen !== 'granted') return captureFailures.screenRefused(screen);
    return captureFailures.outputClosed(platform);
  }

  stop(): void {
    this.#nextLook.clear();
  }

  async #openSides(micOnly: boolean): Promise<SttErrorEvent | undefined> {
    const { status, live } = this.#context;
    const devices = this.#devices;
    listenToBothSides(this.#context, devices);
    const { input, output } = this.#chosen;

    const micOpened = await this.#openSide('input');
    const micCount = (await devices.list('input'))?.length ?? 0;
    if (devices.isReleased) return undefined;
    this.#setMicIssue(micIssueAfterOpen(micOpened, micCount));
    if (!micOpened) {
      // The questions can still be heard and answered.
      console.warn(`[AudioPipeline] startInputCapture returned false for uid=${named(input)}`);
      const failure = this.failureOf('input');
      status.lastCaptureError = captureErrorOf(failure);
      live.notify('stt:error', failure);
    }

    const outputOpened = micOnly || (await this.#openSide('output'));
    if (devices.isReleased) return undefined;
    if (!outputOpened) {
      console.warn(`[AudioPipeline] startOutputCapture returned false for uid=${named(output)}`);
      return this.failureOf('output');
    }
    this.#watch();
    const { rates } = devices;
    const { uids } = status;
    console.log(`[AudioPipeline] native rates · input=${rates.input}Hz output=${rates.output}Hz`);
    console.log(
      `[AudioPipeline] Started mode=${status.mode} inputUid=${named(uids.input)} outputUid=${named(uids.output)}`,
    );
    return undefined;
  }

  async #openForPractice(): Promise<SttErrorEvent | undefined> {
    listenToPractice(this.#context, this.#devices);
    if (!(await this.#openSide('input'))) return captureFailures.practiceMicClosed();
    this.#watch();
    const uid = named(this.#context.status.uids.input);
    const rate = this.#devices.rates.input;
    console.log(
      `[AudioPipeline] Started mode=practice inputUid=${uid} (native ${rate}Hz, mic only)`,
    );
    return undefined;
  }

  async #openSide(kind: DeviceKind): Promise<boolean> {
    const { status } = this.#context;
    const listed = await this.#devices.list(kind);
    this.#noteListed(kind, listed);
    const isHeard = await this.#openFirst(kind, candidatesFor(this.#chosen[kind], listed));
    // Only who looks at the meters has to know which device moves them.
    if (isHeard && status.mode === 'preview' && status.uids[kind] !== this.#chosen[kind]) {
      status.lastCaptureError = captureErrorOf(this.failureOf(kind));
    }
    return isHeard;
  }

  async #switch(kind: DeviceKind, uid: string): Promise<boolean> {
    const { status } = this.#context;
    const devices = this.#devices;
    this.#chosen[kind] = uid;
    const listed = await devices.list(kind);
    if (devices.isReleased) return false;
    if (kind === 'output' && status.mode === 'practice') {
      status.uids.output = uid;
      return true;
    }
    this.#noteListed(kind, listed);
    if (listed) devices.noticeLoss(kind, listed);
    const candidates = candidatesFor(uid, listed);
    if (status.uids[kind] === candidates[0] && devices.isAlive(kind)) {
      this.#clearError(kind);
      return status.uids[kind] === uid;
    }

    const isHeard = await this.#openFirst(kind, candidates);
    if (devices.isReleased) return false;
    const isUsed = isHeard && status.uids[kind] === uid;
    const rate = devices.rates[kind];
    console.log(
      `[AudioPipeline] Switched ${kind} device to ${named(uid)} ok=${isUsed} (native ${rate}Hz)`,
    );
    if (isHeard) this.#clearError(kind);
    if (kind === 'input' && (isHeard || status.mode === 'stt')) {
      this.#setMicIssue(micIssueAfterOpen(isHeard, listed?.length ?? 0));
    }
    return isUsed;
  }

  /** Each look waits for the one before it, since a device may take long to open. */
  #watch(): void {
    this.#nextLook.set(MIC_POLL_MS, async () => {
      await this.#inTurn(() => this.#lookAfterDevices());
      if (!this.#devices.isReleased) this.#watch();
    });
  }

  async #lookAfterDevices(): Promise<void> {
    const { mode } = this.#context.status;
    if (mode === 'stt') await this.#lookAfter('output');
    if (mode !== 'preview') await this.#lookAfter('input');
  }

  /**
   * A chosen device is tried again only when it newly appears: each try silences the default that has
   * taken its place. And what is heard isn't lost, whatever the list says: the system may have moved its
   * sound to headphones, and the module has followed.
   */
  async #lookAfter(kind: DeviceKind): Promise<void> {
    const { status, runs, notifyMainWindow } = this.#context;
    const devices = this.#devices;
    const wasLost = devices.hasFailed(kind);
    const listed = await devices.list(kind);
    if (!listed || devices.isReleased) return;
    const isBack = this.#noteListed(kind, listed) && status.uids[kind] !== this.#chosen[kind];
    const isMissed =
      !devices.isAlive(kind, JUST_HEARD_MS) &&
      (devices.noticeLoss(kind, listed) || listed.length === 0);
    if (isMissed && kind === 'input' && status.mode === 'stt') this.#setMicIssue('not-found');
    devices.noticeStall(kind);
    if (devices.isOpen(kind) && !isBack) return;

    const candidates = candidatesFor(this.#chosen[kind], listed);
    const isHeard = listed.length > 0 && (await this.#openFirst(kind, candidates));
    if (devices.isReleased) return;
    if (isHeard) this.#clearError(kind);
    if (kind === 'output') {
      if (!isHeard) runs.noteOutputLost();
    } else if (status.mode === 'stt') {
      this.#setMicIssue(micIssueAfterOpen(isHeard, listed.length));
    } else if (!isHeard && wasLost) {
      // Not at the first look: a practice that has lost its microphone goes on by keyboard for good.
      notifyMainWindow('practice:capture-error', {
        code: captureFailures.practiceMicClosed().code,
      });
    }
  }

  /** Says whether the chosen device has newly appeared. */
  #noteListed(kind: DeviceKind, listed: readonly AudioDevice[] = []): boolean {
    const wasListed = this.#isListed[kind];
    this.#isListed[kind] = isIn(listed, this.#chosen[kind]);
    return this.#isListed[kind] && !wasListed;
  }

  async #openFirst(kind: DeviceKind, candidates: readonly string[]): Promise<boolean> {
    for (const uid of candidates) {
      if (await this.#open(kind, uid)) return true;
    }
    return false;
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
