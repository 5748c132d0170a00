import type { AudioDevice, DeviceKind } from '#shared/audio/capture';
import { SAMPLES_PER_MS } from '#shared/audio/units';

/** What the core and the hidden page that hears for it say to each other, over a port of their own. */

/** The one message by which the page gets its end of that port. */
export const SOUND_PORT = 'sound:port';

/** Both sides come at the rate of recognition, 20 ms at once: few enough messages to cost nothing. */
export const CHUNK_MS = 20;
export const CHUNK_SAMPLES = CHUNK_MS * SAMPLES_PER_MS;

/** An opened stream is known by the id of the order that opened it. */
export type SoundOrder =
  | { kind: 'list'; id: number }
  | { kind: 'open'; id: number; side: DeviceKind; uid: string }
  | { kind: 'close'; id: number };

export type SoundNews =
  | { kind: 'listed'; id: number; devices: Record<DeviceKind, AudioDevice[]> }
  | { kind: 'opened'; id: number }
  /** `ts` is when the last sample was captured, in seconds. */
  | { kind: 'chunk'; id: number; pcm: Int16Array; ts: number }
  /** The order can't be carried out, or its stream has ended by itself. */
  | { kind: 'failed'; id: number; reason: string };

/** A device as a page sees it. */
interface PageDevice {
  readonly kind: string;
  readonly deviceId: string;
  readonly label: string;
}

/** Entries that stand for whichever device has this role. Their labels end in that device's. */
const ROLES = ['default', 'communications'];

/** The system's sound can only be heard where it plays by default, so no other output is offered. */
export function devicesOf(seen: readonly PageDevice[]): Record<DeviceKind, AudioDevice[]> {
  const listOf = (kind: string): AudioDevice[] => {
    const all = seen.filter((device) => device.kind === kind);
    const real = all.filter(({ deviceId }) => !ROLES.includes(deviceId));
    const usualLabel = all.find(({ deviceId }) => deviceId === 'default')?.label ?? '';
    const [usual = real[0]] = real
      .filter(({ label }) => usualLabel.endsWith(label))
      .sort((one, other) => other.label.length - one.label.length);
    return real.map((device) => ({
      uid: device.deviceId,
      name: device.label,
      isDefault: device === usual,
    }));
  };
  return {
    input: listOf('audioinput'),
    output: listOf('audiooutput').filter(({ isDefault }) => isDefault),
  };
}
