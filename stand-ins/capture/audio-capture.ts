import type { Speaker } from './interview';
import { CHUNK_MS, listen } from './listening';
import type { Recording } from './recording';
import type { AudioDevice, Device, DeviceKind, SoundSystem } from './sound-system';

/** Meters move about ten times a second. */
const CHUNKS_PER_LEVEL = 5;
const HUM_WAVES_PER_CHUNK = 10;
/** What a microphone hears of a silent room. Exact zeros would look like a missing permission. */
const SILENT_ROOM_RMS = 0.0002;

/** Mono signed 16-bit samples, and the time at which the last of them was captured, in seconds. */
type DataHandler = (buffer: Buffer, ts: number) => void;
/** The level lies between 0 and 1. */
type LevelHandler = (rms: number, ts: number) => void;
type MicStatusHandler = (status: { volume: number }) => void;

/** What the real module can tell of the system output; here it can't. */
interface LoopbackDiagnostics {
  supported: false;
  activeOutputs: number;
  switchCount: 0;
  ownSoundCount: 0;
  otherSoundCount: 0;
  deviceInUseCount: 0;
}

interface Side {
  readonly speaker: Speaker;
  onData?: DataHandler;
  onLevel?: LevelHandler;
  /** With the power of each chunk since its last level. */
  opened?: { readonly device: Device; readonly powers: number[] } | undefined;
}

/**
 * Captures the computer's sound for one owner. The interviewer is heard in the system output, the
 * candidate in the microphone. The recording begins for each owner with the first device that it
 * opens, and goes on while it changes devices. Unlike real people, those in it wait for an owner
 * that is held up, so that a busy machine hears the same as an idle one.
 */
export class PlayedAudioCapture {
  readonly #system: SoundSystem;
  readonly #sides: Record<DeviceKind, Side> = {
    input: { speaker: 'candidate' },
    output: { speaker: 'interviewer' },
  };
  #state: 'new' | 'ready' | 'disposed' = 'new';
  #stopListening: (() => void) | undefined;
  #heard: { recording: Recording; untilMs: number } | undefined;
  #onMicStatus: MicStatusHandler | undefined;

  constructor(system: SoundSystem) {
    this.#system = system;
  }

  initialize(): boolean {
    if (this.#state === 'new') this.#state = 'ready';
    return this.#state === 'ready';
  }

  checkPermissions(): { microphone: boolean } {
    return { microphone: this.#system.microphoneAllowed };
  }

  getInputDevices(): AudioDevice[] {
    return this.#system.list('input');
  }

  getOutputDevices(): AudioDevice[] {
    return this.#system.list('output');
  }

  /** The silence settings steer nothing that can be seen from outside. */
  startInputCapture(
    deviceUid: string,
    _silenceThreshold: number,
    _silenceTimeout: number,
  ): boolean {
    return this.#open('input', deviceUid);
  }

  /** The device decides over the rate of what it delivers, whatever is asked for. */
  startOutputCapture(
    deviceUid: string,
    _sampleRate: number,
    channels: number,
    bitsPerSample: number,
  ): boolean {
    return channels === 1 && bitsPerSample === 16 && this.#open('output', deviceUid);
  }

  /** 0 while the microphone is closed. */
  getInputNativeRate(): number {
    return this.#sides.input.opened?.device.rate ?? 0;
  }

  /** 0 while the system output is closed. */
  getOutputNativeRate(): number {
    return this.#sides.output.opened?.device.rate ?? 0;
  }

  onMicAudioData(handler: DataHandler): void {
    this.#sides.input.onData = handler;
  }

  onAudioData(handler: DataHandler): void {
    this.#sides.output.onData = handler;
  }

  onInputLevel(handler: LevelHandler): void {
    this.#sides.input.onLevel = handler;
  }

  onOutputLevel(handler: LevelHandler): void {
    this.#sides.output.onLevel = handler;
  }

  onMicStatus(handler: MicStatusHandler): void {
    this.#onMicStatus = handler;
  }

  stopMicMonitor(): void {
    this.#close('input');
  }

  stopSystemCapture(): void {
    this.#close('output');
  }

  getLoopbackDiagnostics(): LoopbackDiagnostics {
    return {
      supported: false,
      activeOutputs: this.getOutputDevices().length,
      switchCount: 0,
      ownSoundCount: 0,
      otherSoundCount: 0,
      deviceInUseCount: 0,
    };
  }

  dispose(): void {
    this.#close('input');
    this.#close('output');
    this.#state = 'disposed';
  }

  #open(kind: DeviceKind, uid: string): boolean {
    if (this.#state !== 'ready') throw new Error(`A ${this.#state} capture opens no device`);
    this.#close(kind);
    const device = this.#system.open(kind, uid);
    if (!device) return false;
    this.#sides[kind].opened = { device, powers: [] };
    this.#stopListening ??= listen(this.#system.clock, (beginMs) => this.#hearChunk(beginMs));
    return true;
  }

  #close(kind: DeviceKind): void {
    this.#sides[kind].opened = undefined;
    if (this.#sides.input.opened || this.#sides.output.opened) return;
    this.#stopListening?.();
    this.#stopListening = undefined;
  }

  #hearChunk(beginMs: number): void {
    const { onLevel, onData } = this.#sides.output;
    const recording = this.#system.playingFor(onLevel !== undefined || onData !== undefined);
    const fromMs = this.#heard?.recording === recording ? this.#heard.untilMs : 0;
    this.#heard = { recording, untilMs: fromMs + CHUNK_MS };
    // A sound is in the output before its echo is in the microphone.
    for (const kind of ['output', 'input'] as const) {
      const side = this.#sides[kind];
      const { opened } = side;
      if (!opened || !this.#system.isThere(opened.device)) continue;
      const samples = recording.hear(side.speaker, fromMs, CHUNK_MS, opened.device.rate);
      if (kind === 'output') addHum(samples, this.#system.humAt(beginMs));
      else if (recording.isOver(side.speaker, fromMs)) addHum(samples, SILENT_ROOM_RMS);
      const ts = (beginMs + CHUNK_MS) / 1000;
      side.onData?.(Buffer.from(samples.buffer), ts);

      if (opened.powers.push(meanPower(samples)) < CHUNKS_PER_LEVEL) continue;
      const power = opened.powers.splice(0).reduce((sum, one) => sum + one);
      const rms = Math.sqrt(power / CHUNKS_PER_LEVEL);
      side.onLevel?.(rms, ts);
      if (kind === 'input') this.#onMicStatus?.({ volume: rms });
    }
  }
}

/** Whole waves, so that chunks join without a click. */
function addHum(samples: Int16Array, rms: number): void {
  if (rms === 0) return;
  const peak = rms * Math.SQRT2 * 32_768;
  samples.forEach((sample, at) => {
    const hum = peak * Math.sin((2 * Math.PI * HUM_WAVES_PER_CHUNK * at) / samples.length);
    samples[at] = Math.max(-32_768, Math.min(32_767, sample + hum));
  });
}

function meanPower(samples: Int16Array): number {
  let sum = 0;
  for (const sample of samples) sum += (sample / 32_768) ** 2;
  return sum / samples.length;
}
