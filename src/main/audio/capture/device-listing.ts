/*
 * Answers questions about the devices through one capture object, which is made at the first
 * question and then shared by all later ones. Without a module the answers are empty lists or
 * null, and the next question searches the candidates again.
 */
import type { AudioDevice, DeviceKind } from '#shared/audio/capture';
import {
  type LoopbackDiagSnapshot,
  sanitizeLoopbackDiag,
} from '#shared/audio/loopback-diagnostics';
import { takeTurns } from '#shared/base/in-turn';
import { attempt, listDevices } from './devices';
import type { AudioCapture, ModuleCandidate } from './native-module';

/** Tells about the devices whether capture runs or not, through a capture object that opens none. */
export class DeviceListing {
  readonly #candidates: () => readonly ModuleCandidate[];
  readonly #inTurn = takeTurns();
  #capture: AudioCapture | undefined;

  constructor(candidates: () => readonly ModuleCandidate[]) {
    this.#candidates = candidates;
  }

  async devices(): Promise<Record<DeviceKind, AudioDevice[]>> {
    const capture = await this.#instance();
    const list = async (kind: DeviceKind) => (capture && (await listDevices(capture, kind))) ?? [];
    return { input: await list('input'), output: await list('output') };
  }

  /** Nothing where it can't be told, which is not the same as none. */
  async count(kind: DeviceKind): Promise<number | null> {
    const capture = await this.#instance();
    // An empty list counts as 0, while a missing module, a call that throws and an answer that is
    // no list all give null.
    return (capture && (await attempt(() => listDevices(capture, kind))))?.length ?? null;
  }

  async loopbackDiagnostics(): Promise<LoopbackDiagSnapshot | null> {
    const capture = await this.#instance();
    const snapshot = sanitizeLoopbackDiag(await attempt(() => capture?.getLoopbackDiagnostics?.()));
    if (!snapshot) return null;
    // Only a missing number is replaced by counting; a reported 0 stays 0.
    return { ...snapshot, activeOutputs: snapshot.activeOutputs ?? (await this.count('output')) };
  }

  #instance(): Promise<AudioCapture | undefined> {
    // Taking turns keeps two questions asked at once from each making a capture object.
    return this.#inTurn(async () => {
      for (const { load } of this.#capture ? [] : this.#candidates()) {
        // A candidate that fails to load or to initialize leaves the field undefined, so the next
        // one is tried. After a success `??=` no longer runs its right side, and the remaining
        // candidates aren't loaded.
        this.#capture ??= await attempt(async () => {
          const capture = new (load().AudioCapture)();
          await capture.initialize();
          return capture;
        });
      }
      return this.#capture;
    });
  }
}
