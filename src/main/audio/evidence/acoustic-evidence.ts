import { type AudioFrameOrigin, copyAudioFrameOrigin } from '#shared/audio/audio-origin';
import type { SttChannel } from '#shared/audio/channel';
import { ACOUSTIC_FRAME_SAMPLES as BLOCK, SAMPLES_PER_MS } from '#shared/audio/units';
import {
  type AcousticFeature,
  type AcousticMaskResult,
  FrameMask,
  MAX_AGE_MS,
  type MaskOptions,
} from './acoustic-mask';
import { ACOUSTIC_HISTORY_SAMPLES, AcousticTrack } from './acoustic-track';
import {
  copyResult,
  type EchoEvidenceResult,
  type EchoProcessor,
  isPendingFlag,
  isVerdict,
} from './echo-processor';

const NATIVE_ECHO_OPT_IN_ENV = 'QUORVEL_STT_NATIVE_ECHO';
/** More second judgements in one go would hold up the capture. */
const RETROSPECTIVE_BUDGET = 2;

export interface AcousticMeasurement {
  readonly origin: AudioFrameOrigin;
  readonly evidenceEpoch: number;
  readonly result: EchoEvidenceResult;
}

interface AcousticEvidenceOptions {
  readonly onMeasurement?: ((measurement: AcousticMeasurement) => void) | undefined;
}

/** All that is known since the last reset. */
interface Epoch {
  readonly number: number;
  readonly tracks: Record<SttChannel, AcousticTrack>;
  /** By the first sample of each block of the microphone, in their order. */
  readonly features: Map<number, AcousticFeature>;
  nextBlock?: number;
  status: 'working' | 'failed' | 'disposed';
}

function freshEpoch(number: number): Epoch {
  const tracks = { interviewer: new AcousticTrack(), me: new AcousticTrack() };
  return { number, tracks, features: new Map(), status: 'working' };
}

/** From a position of the microphone to the output's of the same moment, once both are timed. */
function shiftOf({ tracks: { me, interviewer } }: Epoch): number | undefined {
  if (me.originMs === undefined || interviewer.originMs === undefined) return undefined;
  return Math.round((me.originMs - interviewer.originMs) * SAMPLES_PER_MS);
}

/**
 * Knows for each 20 ms of the microphone whether they hold the candidate's own voice. It puts both
 * channels on one clock, and has the native processor compare what was captured at the same moment.
 * No failure leaves it: it is then unavailable until its next reset.
 *
 * Dormant, like all of this folder: it needs a native audio module that brings `EchoEvidence`, and
 * `QUORVEL_STT_NATIVE_ECHO=1`.
 */
export class AcousticEvidence {
  readonly #processor: EchoProcessor;
  readonly #now: () => number;
  readonly #options: AcousticEvidenceOptions;
  #epoch = freshEpoch(0);
  #budget: { left: number } | undefined;

  constructor(processor: EchoProcessor, now: () => number, options: AcousticEvidenceOptions = {}) {
    this.#processor = processor;
    this.#now = now;
    this.#options = options;
  }

  get available(): boolean {
    return this.#epoch.status === 'working';
  }

  get epoch(): number {
    return this.#epoch.number;
  }

  /** For tests. */
  get bufferedSamples(): number {
    const { me, interviewer } = this.#epoch.tracks;
    return me.end - me.start + interviewer.end - interviewer.start;
  }

  /** Any break in either channel, in its samples or in their times, resets both. */
  push(
    channel: SttChannel,
    pcm: Int16Array,
    endSample: number,
    capturedEndMs: number,
    sourceEpoch: number,
  ): void {
    if (!this.available || pcm.length === 0) return;
    const told = { sourceEpoch, beginSample: endSample - pcm.length, endSample, capturedEndMs };
    const chunk = copyAudioFrameOrigin(told, ACOUSTIC_HISTORY_SAMPLES);
    if (!chunk || !this.#epoch.tracks[channel].continuesWith(chunk)) this.reset();
    if (!chunk || !this.available) return;

    const epoch = this.#epoch;
    epoch.tracks[channel].append(pcm, chunk, this.#now());
    try {
      this.#processReadyBlocks(epoch);
    } catch {
      epoch.status = 'failed';
    }
  }

  /** `probabilityAt` tells how likely a block is speech, or nothing while that isn't known. */
  mask(
    beginSample: number,
    pcm: Int16Array,
    probabilityAt: (at: number) => number | undefined,
    options: MaskOptions = {},
  ): AcousticMaskResult {
    const epoch = this.#epoch;
    const { me: microphone, interviewer: reference } = epoch.tracks;
    const shift = shiftOf(epoch);
    const canJudge =
      this.available &&
      this.#now() - Math.min(microphone.arrivedAt, reference.arrivedAt) <= MAX_AGE_MS &&
      beginSample >= microphone.start &&
      beginSample % BLOCK === 0 &&
      pcm.length % BLOCK === 0;
    if (!canJudge || shift === undefined) return { kind: 'unavailable' };

    const ground = {
      epoch: epoch.number,
      microphone,
      reference,
      shift,
      features: epoch.features,
      processor: this.#processor,
      budget: this.#budget ?? { left: Number.POSITIVE_INFINITY },
      now: this.#now,
      isCurrent: () => epoch === this.#epoch && this.available,
    };
    try {
      return new FrameMask(ground, probabilityAt, options).apply(beginSample, pcm);
    } catch {
      epoch.status = 'failed';
      return { kind: 'unavailable' };
    }
  }

  /** A pass within a pass shares the outer one's budget. */
  withRetrospectiveBudget<T>(run: () => T): T {
    return this.#under(this.#budget ?? { left: RETROSPECTIVE_BUDGET }, run);
  }

  /** There will be no later pass, so this one may ask for all that it needs. */
  withFinalDrain<T>(run: () => T): T {
    return this.#under(undefined, run);
  }

  reset(): void {
    if (this.#epoch.status === 'disposed') return;
    this.#epoch = freshEpoch(this.#epoch.number + 1);
    try {
      this.#processor.reset();
    } catch {
      this.#epoch.status = 'failed';
    }
  }

  dispose(): void {
    if (this.#epoch.status === 'disposed') return;
    this.reset();
    this.#epoch.status = 'disposed';
    try {
      this.#processor.dispose();
    } catch {
      // Nobody will ask it anything again.
    }
  }

  #under<T>(budget: { left: number } | undefined, run: () => T): T {
    const outer = this.#budget;
    this.#budget = budget;
    try {
      return run();
    } finally {
      this.#budget = outer;
    }
  }

  #processReadyBlocks(epoch: Epoch): void {
    const { me, interviewer } = epoch.tracks;
    const shift = shiftOf(epoch);
    if (shift === undefined) return;
    epoch.nextBlock ??= Math.ceil(me.start / BLOCK) * BLOCK;
    if (epoch.nextBlock < me.start) {
      this.reset();
      return;
    }

    while (epoch === this.#epoch) {
      const at: number = epoch.nextBlock;
      const block = me.slice(at, BLOCK);
      const reference = interviewer.slice(at + shift, BLOCK);
      const referenceIsGone = at + shift < interviewer.start;
      if (!block || (!reference && !referenceIsGone)) break;
      epoch.nextBlock = at + BLOCK;
      if (reference) this.#measure(epoch, at, this.#processor.process(block, reference));
      else epoch.features.set(at, { valid: false, residualRatio: 0, producedAt: this.#now() });
    }
    for (const at of epoch.features.keys()) {
      if (at >= me.start) break;
      epoch.features.delete(at);
    }
  }

  #measure(epoch: Epoch, at: number, result: EchoEvidenceResult): void {
    const { counterPending, referenceAbsent } = result;
    const isSound =
      isVerdict(result) && isPendingFlag(counterPending) && !(counterPending && referenceAbsent);
    if (!isSound) throw new Error('No echo verdict');
    epoch.features.set(at, { ...result, producedAt: this.#now() });

    const { onMeasurement } = this.#options;
    const origin = onMeasurement && epoch.tracks.me.originOfBlock(at);
    try {
      if (origin)
        onMeasurement({ origin, evidenceEpoch: epoch.number, result: copyResult(result) });
    } catch {
      // An experiment's failure must not cost the audio.
    }
  }
}

/** The evidence, where it is switched on and the capture module has a processor for it. */
export function createCaptureEvidence(
  options: AcousticEvidenceOptions & {
    env: NodeJS.ProcessEnv;
    factory: (() => EchoProcessor) | undefined;
    now: () => number;
    warn: (line: string) => void;
  },
): AcousticEvidence | undefined {
  const { env, factory, now, warn, onMeasurement } = options;
  if (!factory || env[NATIVE_ECHO_OPT_IN_ENV] !== '1') return undefined;
  try {
    return new AcousticEvidence(factory(), now, { onMeasurement });
  } catch {
    warn('[AudioPipeline] Acoustic evidence unavailable; keeping conservative echo gate');
    return undefined;
  }
}
