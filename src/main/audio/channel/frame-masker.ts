import { ACOUSTIC_FRAME_SAMPLES, FRAME_SAMPLES } from '#shared/audio/units';
import type { AcousticEvidence } from '../evidence/acoustic-evidence';
import type { AcousticMaskResult, MaskOptions } from '../evidence/acoustic-mask';
import { ACOUSTIC_HISTORY_SAMPLES } from '../evidence/acoustic-track';
import type { PendingFrame } from './frame-path';
import type { JudgedWindow } from './speech-windows';

/** What a pipeline asks of the evidence. */
export type Evidence = Pick<
  AcousticEvidence,
  'push' | 'epoch' | 'available' | 'reset' | 'mask' | 'withRetrospectiveBudget' | 'withFinalDrain'
>;

/** Where the blocks of a frame begin, from its first sample. */
const BLOCK_OFFSETS = Array.from(
  { length: FRAME_SAMPLES / ACOUSTIC_FRAME_SAMPLES },
  (_, block) => block * ACOUSTIC_FRAME_SAMPLES,
);

export function blockOf(pcm: Int16Array, offset: number): Int16Array {
  return pcm.subarray(offset, offset + ACOUSTIC_FRAME_SAMPLES);
}

/** The offsets of the blocks that a mask has left standing. */
export function voicedOffsets(masked: Int16Array): number[] {
  return BLOCK_OFFSETS.filter((offset) => blockOf(masked, offset).some((sample) => sample !== 0));
}

/** Asks the evidence about microphone frames, and knows how likely speech was in each block. */
export class FrameMasker {
  readonly #evidence: Evidence;
  #windows: JudgedWindow[] = [];

  constructor(evidence: Evidence) {
    this.#evidence = evidence;
  }

  note(window: JudgedWindow): void {
    const oldest = window.endSample - ACOUSTIC_HISTORY_SAMPLES - ACOUSTIC_FRAME_SAMPLES;
    this.#windows = [...this.#windows.filter(({ endSample }) => endSample > oldest), window];
  }

  forget(): void {
    this.#windows = [];
  }

  /** Whether what the evidence has said of a frame still holds. */
  standsFor(frame: PendingFrame): boolean {
    return this.#evidence.available && frame.acousticEpoch === this.#evidence.epoch;
  }

  mask(
    frame: PendingFrame,
    listener: Pick<MaskOptions, 'onFrameDecision'> = {},
  ): AcousticMaskResult {
    if (frame.acousticEpoch !== this.#evidence.epoch) return { kind: 'unavailable' };
    const begin = frame.endSample - FRAME_SAMPLES;
    const options = { revalidateDelayedVad: true, ...listener };
    return this.#evidence.mask(begin, frame.pcm, (at) => this.#probabilityAt(at), options);
  }

  /** The lowest of the windows over a block; nothing unless they cover it. */
  #probabilityAt(at: number): number | undefined {
    let covered = at;
    let lowest = 1;
    for (const { beginSample, endSample, prob } of this.#windows) {
      if (endSample <= covered) continue;
      if (beginSample > covered) return undefined;
      lowest = Math.min(lowest, prob);
      covered = endSample;
      if (covered >= at + ACOUSTIC_FRAME_SAMPLES) return lowest;
    }
    return undefined;
  }
}
