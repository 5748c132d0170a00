import { type AudioDevice, type DeviceKind, MIC_SPEECH_RMS_THRESHOLD } from '#shared/audio/capture';
import { FALLBACK_DEVICE_RATE } from '#shared/audio/units';
import type { Clock } from '#shared/time/clock';
import type { AudioCapture } from './native-module';

const MIC_SILENCE_TIMEOUT_MS = 2000;
const OUTPUT_REQUEST = [48_000, 1, 16] as const;
/** Chunks come many times a second; a device that has just been opened takes a moment to begin. */
const ALIVE_MS = 2000;

interface OpenSide {
  readonly kind: 'open';
  /** For the default device too it knows which one that was, where the module says so. */
  readonly deviceUid: string | undefined;
  chunks: 'none yet' | 'coming' | 'awaited';
  /** When it was opened, or gave its last chunk. */
  aliveAtMs: number;
}

type Side = { readonly kind: 'unused' | 'opening' | 'failed' } | OpenSide;

export async function listDevices(
  capture: AudioCapture,
  kind: DeviceKind,
): Promise<AudioDevice[] | undefined> {
  const listed = await (kind === 'input' ? capture.getInputDevices() : capture.getOutputDevices());
  return Array.isArray(listed) ? listed : undefined;
}

/** A call whose failure changes nothing for us. */
export async function attempt<T>(call: () => T | Promise<T>): Promise<T | undefined> {
  try {
    return await call();
  } catch {
    return undefined;
  }
}

/** The two sides of one capture object: which device each has open, and at what rate. */
export class CaptureDevices {
  readonly capture: AudioCapture;
  readonly rates = { input: FALLBACK_DEVICE_RATE, output: FALLBACK_DEVICE_RATE };
  readonly #sides: Record<DeviceKind, Side> = {
    input: { kind: 'unused' },
    output: { kind: 'unused' },
  };
  readonly #clock: Clock;
  #isReleased = false;

  constructor(capture: AudioCapture, clock: Clock) {
    this.capture = capture;
    this.#clock = clock;
  }

  get isReleased(): boolean {
    return this.#isReleased;
  }

  /** Before that, its chunks come at a rate that nobody knows. */
  isOpen(kind: DeviceKind): boolean {
    return !this.#isReleased && this.#sides[kind].kind === 'open';
  }

  /** An open device that was pulled out and put back stays open and silent, until it is opened anew. */
  isAlive(kind: DeviceKind, withinMs = ALIVE_MS): boolean {
    const side = this.#sides[kind];
    return side.kind === 'open' && this.#clock.now() - side.aliveAtMs <= withinMs;
  }

  hasFailed(kind: DeviceKind): boolean {
    return this.#sides[kind].kind === 'failed';
  }

  /** Nothing when the module doesn't tell, which is no reason to give an open device up. */
  async list(kind: DeviceKind): Promise<AudioDevice[] | undefined> {
    return this.#isReleased ? undefined : attempt(() => listDevices(this.capture, kind));
  }

  /** A device that is pulled out just falls silent: only the list tells. Says whether it has been. */
  noticeLoss(kind: DeviceKind, listed: readonly AudioDevice[]): boolean {
    const side = this.#sides[kind];
    if (side.kind !== 'open') return false;
    const isThere = listed.some(({ uid }) => uid === (side.deviceUid ?? uid));
    if (!isThere) this.#sides[kind] = { kind: 'failed' };
    return !isThere;
  }

  noteChunk(kind: DeviceKind): void {
    const side = this.#sides[kind];
    if (side.kind !== 'open') return;
    side.chunks = 'coming';
    side.aliveAtMs = this.#clock.now();
  }

  /**
   * One that is put back at once is in every list, and silent all the same. It has failed when its
   * chunks have stopped since the last look; one that never gave any gains nothing by a new opening.
   */
  noticeStall(kind: DeviceKind): void {
    const side = this.#sides[kind];
    if (side.kind !== 'open' || side.chunks === 'none yet') return;
    if (side.chunks === 'awaited') this.#sides[kind] = { kind: 'failed' };
    else side.chunks = 'awaited';
  }

  /** `onSettled` runs before the first chunk of the new device is let through. */
  async open(kind: DeviceKind, uid: string, onSettled: () => void): Promise<boolean> {
    const wasUsed = this.#sides[kind].kind !== 'unused';
    this.#sides[kind] = { kind: 'opening' };
    if (wasUsed) await this.#stop(kind);
    const deviceUid = uid || (await this.list(kind))?.find(({ isDefault }) => isDefault)?.uid;
    if (this.#isReleased) return false;
    const opened = await this.#start(kind, uid);
    if (this.#isReleased) return false;
    const { capture } = this;
    const rate = await attempt(() =>
      kind === 'input' ? capture.getInputNativeRate?.() : capture.getOutputNativeRate?.(),
    );
    if (this.#isReleased) return false;
    this.rates[kind] = rate || FALLBACK_DEVICE_RATE;
    this.#sides[kind] = opened
      ? { kind: 'open', deviceUid, chunks: 'none yet', aliveAtMs: this.#clock.now() }
      : { kind: 'failed' };
    onSettled();
    return opened;
  }

  release(): void {
    if (this.#isReleased) return;
    this.#isReleased = true;
    void this.#stop('output');
    void this.#stop('input');
    void attempt(() => this.capture.dispose());
  }

  async #start(kind: DeviceKind, uid: string): Promise<boolean> {
    const { capture } = this;
    try {
      const answer = await (kind === 'input'
        ? capture.startInputCapture(uid, MIC_SPEECH_RMS_THRESHOLD, MIC_SILENCE_TIMEOUT_MS)
        : capture.startOutputCapture(uid, ...OUTPUT_REQUEST));
      return answer !== false;
    } catch (error) {
      console.warn(`[AudioPipeline] opening the ${kind} failed:`, error);
      return false;
    }
  }

  #stop(kind: DeviceKind): Promise<void> {
    const { capture } = this;
    return attempt(() =>
      kind === 'input' ? capture.stopMicMonitor() : capture.stopSystemCapture(),
    );
  }
}
