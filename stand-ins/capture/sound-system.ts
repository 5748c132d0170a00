import type { Clock } from '#shared/time/clock';
import { PRACTICE_FILES } from './practice';
import { INTERVIEW_FILES, Recording, type RecordingFiles } from './recording';

export type DeviceKind = 'input' | 'output';

/** A device as the module lists it. */
export interface AudioDevice {
  uid: string;
  name: string;
  isDefault: boolean;
}

export interface Device {
  readonly uid: string;
  readonly name: string;
  readonly kind: DeviceKind;
  /** How many samples it delivers a second. */
  readonly rate: number;
}

/** How a test moves the computer's sound. The arguments can come from another process. */
export interface Steering {
  /** Takes a device away. Whoever captures it hears nothing more, and has to open it again. */
  unplug(uid: string): void;
  plugIn(uid: string): void;
  /** Another program takes a device for itself: it is listed, but can't be opened. */
  occupy(uid: string): void;
  release(uid: string): void;
  makeDefault(uid: string): void;
  /** What the person has set in the system's privacy settings. */
  allowMicrophone(allowed: boolean): void;
  /** From now on another recording is heard, from its beginning; without files, silence. */
  play(files: RecordingFiles): void;
  /** A program plays a sound this loud just now: for a moment a hum stands for it in the output. */
  hum(rms: number): void;
  /** Back to the first state, with the recorded interview, and the answers for a practice. */
  reset(): void;
}

/** Whoever plays for longer says so again before this is over. */
const HUM_MS = 100;

/** A headset joined by radio has a microphone of telephone quality. */
const DEVICES: readonly Device[] = [
  { uid: 'built-in-microphone', name: '内置麦克风', kind: 'input', rate: 48_000 },
  { uid: 'headset-microphone', name: '蓝牙耳机麦克风', kind: 'input', rate: 16_000 },
  { uid: 'built-in-speakers', name: '内置扬声器', kind: 'output', rate: 48_000 },
  { uid: 'headset', name: '蓝牙耳机', kind: 'output', rate: 44_100 },
];

/** The sound of one computer: its devices, the right to use them, and what they hear. */
export class SoundSystem implements Steering {
  readonly clock: Clock;
  #plugged: Device[] = [];
  #occupied = new Set<string>();
  /** The person's choices, the latest first; one holds while its device is there. */
  #chosen: string[] = [];
  #microphoneAllowed = true;
  #playing = new Recording({});
  #practice: Recording | undefined;
  #hum = { rms: 0, untilMs: 0 };

  constructor(clock: Clock) {
    this.clock = clock;
    this.reset();
  }

  get microphoneAllowed(): boolean {
    return this.#microphoneAllowed;
  }

  /** Only a practice never asks for the system's output. */
  playingFor(wantsOutput: boolean): Recording {
    return (!wantsOutput && this.#practice) || this.#playing;
  }

  humAt(timeMs: number): number {
    return timeMs < this.#hum.untilMs ? this.#hum.rms : 0;
  }

  list(kind: DeviceKind): AudioDevice[] {
    const usual = this.#default(kind);
    return this.#all(kind).map((device) => ({
      uid: device.uid,
      name: device.name,
      isDefault: device === usual,
    }));
  }

  /** The device that a capture gets; the empty uid means the default one. */
  open(kind: DeviceKind, uid: string): Device | undefined {
    if (kind === 'input' && !this.#microphoneAllowed) return undefined;
    const device = uid ? this.#all(kind).find((one) => one.uid === uid) : this.#default(kind);
    return device && !this.#occupied.has(device.uid) ? device : undefined;
  }

  /** Whether an opened device has been there ever since. */
  isThere(device: Device): boolean {
    return this.#plugged.includes(device);
  }

  unplug(uid: string): void {
    const device = this.#known(uid);
    this.#plugged = this.#plugged.filter((one) => one.uid !== device.uid);
  }

  plugIn(uid: string): void {
    this.unplug(uid);
    // A copy, so that whoever held the device before doesn't take it for the same.
    this.#plugged.push({ ...this.#known(uid) });
  }

  occupy(uid: string): void {
    this.#occupied.add(this.#known(uid).uid);
  }

  release(uid: string): void {
    this.#occupied.delete(this.#known(uid).uid);
  }

  makeDefault(uid: string): void {
    this.#chosen.unshift(this.#known(uid).uid);
  }

  allowMicrophone(allowed: boolean): void {
    this.#microphoneAllowed = allowed;
  }

  play(files: RecordingFiles): void {
    this.#playing = new Recording(files);
    this.#practice = undefined;
  }

  hum(rms: number): void {
    this.#hum = { rms, untilMs: this.clock.now() + HUM_MS };
  }

  reset(): void {
    this.#plugged = [...DEVICES];
    this.#occupied.clear();
    this.#chosen = [];
    this.#microphoneAllowed = true;
    this.play(INTERVIEW_FILES);
    this.#practice = new Recording(PRACTICE_FILES);
  }

  #all(kind: DeviceKind): Device[] {
    return this.#plugged.filter((device) => device.kind === kind);
  }

  #default(kind: DeviceKind): Device | undefined {
    const devices = this.#all(kind);
    const chosen = this.#chosen.find((uid) => devices.some((device) => device.uid === uid));
    return devices.find((device) => device.uid === chosen) ?? devices[0];
  }

  #known(uid: string): Device {
    const device = DEVICES.find((one) => one.uid === uid);
    if (!device) throw new Error(`The stand-in computer has no audio device "${uid}"`);
    return device;
  }
}
