import { isCount } from '#shared/audio/audio-origin';
import { DEFAULT_HYSTERESIS_CONFIG } from '#shared/audio/hysteresis';
import { ACOUSTIC_FRAME_SAMPLES as BLOCK, SAMPLES_PER_MS } from '#shared/audio/units';
import type { AcousticTrack } from './acoustic-track';
import {
  type EchoEvidenceResult,
  type EchoProcessor,
  INDEPENDENT_RATIO,
  isPendingFlag,
  isVerdict,
  MAX_REFERENCE_HISTORY_SAMPLES,
} from './echo-processor';

/** A track, a verdict or a block that is older tells nothing of the room as it is now. */
export const MAX_AGE_MS = 250;
/** The longest that the processor needs to learn a room. */
export const COLD_MODEL_WAIT_MS = 2100;
/** For the next block, or the next window's probability. */
const NEIGHBOUR_WAIT_MS = 120;
const MIN_REFERENCE_HISTORY_SAMPLES = 3520;

export type AcousticMaskResult =
  | { kind: 'unavailable' }
  /** Worth asking again until the frame has waited so long. */
  | { kind: 'pending'; waitMs: number }
  /** The frame with zeros wherever no voice is proven. */
  | { kind: 'ready'; pcm: Int16Array; hasVoice: boolean; epoch: number };

export type BlockDecision = 'confirmed' | 'rejected';

export interface MaskOptions {
  /** A block whose probability has come late may be judged again instead of being too old. */
  readonly revalidateDelayedVad?: boolean;
  readonly onFrameDecision?: (at: number, decision: BlockDecision, supportSample?: number) => void;
}

/** What the processor has said of one block. */
export interface AcousticFeature
  extends Pick<EchoEvidenceResult, 'valid' | 'residualRatio'>,
    Partial<
      Pick<
        EchoEvidenceResult,
        'sequence' | 'counterPending' | 'referenceReady' | 'referenceAbsent' | 'echoDominated'
      >
    > {
  readonly producedAt: number;
  /** Why it was judged a second time, if it was. */
  readonly review?: 'cold model' | 'late speech';
}

/** The evidence of one epoch, with both channels on one clock. */
interface MaskGround {
  readonly epoch: number;
  readonly microphone: AcousticTrack;
  readonly reference: AcousticTrack;
  /** From a position of the microphone to the reference's of the same moment. */
  readonly shift: number;
  readonly features: Map<number, AcousticFeature>;
  readonly processor: EchoProcessor;
  /** Second judgements are costly: how many may still be asked for. */
  readonly budget: { left: number };
  now(): number;
  /** False once a call out has reset the evidence. */
  isCurrent(): boolean;
}

type Judgement = 'yes' | 'no' | 'not yet';

const hasOwnVoice = ({ valid, residualRatio }: AcousticFeature) =>
  valid && residualRatio >= INDEPENDENT_RATIO;

/** Masks one frame down to its proven voice. Fails when the processor or the listener does. */
export class FrameMask {
  readonly #ground: MaskGround;
  readonly #probabilityAt: (at: number) => number | undefined;
  readonly #options: MaskOptions;
  #waitMs = NEIGHBOUR_WAIT_MS;

  constructor(
    ground: MaskGround,
    probabilityAt: (at: number) => number | undefined,
    options: MaskOptions,
  ) {
    this.#ground = ground;
    this.#probabilityAt = probabilityAt;
    this.#options = options;
  }

  apply(beginSample: number, frame: Int16Array): AcousticMaskResult {
    const pcm = new Int16Array(frame.length);
    const outcomes: Judgement[] = [];
    for (let offset = 0; offset < frame.length; offset += BLOCK) {
      const outcome = this.#confirm(beginSample + offset);
      if (!this.#ground.isCurrent()) return { kind: 'unavailable' };
      if (outcome === 'yes') pcm.set(frame.subarray(offset, offset + BLOCK), offset);
      outcomes.push(outcome);
    }
    if (outcomes.includes('not yet')) return { kind: 'pending', waitMs: this.#waitMs };
    return { kind: 'ready', pcm, hasVoice: outcomes.includes('yes'), epoch: this.#ground.epoch };
  }

  /** A block alone proves nothing: no voice is as short as 20 ms. */
  #confirm(at: number): Judgement {
    const own = this.#judge(at);
    if (own !== 'yes') return own;
    const support = this.#judge(at - BLOCK) === 'yes' ? at - BLOCK : at + BLOCK;
    const supported = support < at ? 'yes' : this.#judge(support);
    if (supported === 'yes') this.#options.onFrameDecision?.(at, 'confirmed', support);
    return supported;
  }

  #judge(at: number): Judgement {
    const { features, microphone, now, isCurrent } = this.#ground;
    const { revalidateDelayedVad } = this.#options;
    if (!isCurrent()) return 'no';
    const first = features.get(at);
    if (!first) return 'not yet';
    if (first.echoDominated) return this.#reject(at);
    const prob = this.#probabilityAt(at);
    if (prob === undefined) return 'not yet';
    if (!Number.isFinite(prob) || prob < DEFAULT_HYSTERESIS_CONFIG.onProb) return this.#reject(at);

    const ageMs = now() - microphone.arrivedAt + (microphone.end - at - BLOCK) / SAMPLES_PER_MS;
    const feature = this.#reviewIfNeeded(at, first, ageMs);
    if (typeof feature === 'string') return feature;
    if (!hasOwnVoice(feature)) return this.#reject(at);
    const mayBeOld = feature.review === 'cold model' || (feature.review && revalidateDelayedVad);
    const isFresh =
      now() - feature.producedAt <= MAX_AGE_MS &&
      ageMs <= (mayBeOld ? COLD_MODEL_WAIT_MS : MAX_AGE_MS);
    return isFresh ? 'yes' : 'no';
  }

  #reviewIfNeeded(at: number, feature: AcousticFeature, ageMs: number) {
    const canReview = this.#ground.processor.evaluate !== undefined;
    if (feature.counterPending && ageMs > COLD_MODEL_WAIT_MS) return 'no';
    if (!canReview) return feature.counterPending ? this.#waitForModel() : feature;

    const { sequence } = feature;
    const isLateSpeech =
      this.#options.revalidateDelayedVad &&
      hasOwnVoice(feature) &&
      isCount(sequence) &&
      sequence > 0 &&
      !feature.review &&
      ageMs > MAX_AGE_MS &&
      ageMs <= COLD_MODEL_WAIT_MS;
    const wasCold =
      feature.counterPending || (feature.referenceReady === false && !feature.referenceAbsent);
    if (!isLateSpeech && !wasCold) return feature;
    return this.#review(at, feature, isLateSpeech ? 'late speech' : 'cold model');
  }

  #review(
    at: number,
    feature: AcousticFeature,
    review: NonNullable<AcousticFeature['review']>,
  ): AcousticFeature | Exclude<Judgement, 'yes'> {
    const { processor, budget, microphone, reference, shift, features, now } = this.#ground;
    if (budget.left <= 0) return this.#waitForModel();
    const length = processor.referenceHistorySamples ?? MIN_REFERENCE_HISTORY_SAMPLES;
    const lengthIsSound =
      isCount(length) &&
      length >= MIN_REFERENCE_HISTORY_SAMPLES &&
      length <= MAX_REFERENCE_HISTORY_SAMPLES;
    const history = lengthIsSound && reference.slice(at + shift + BLOCK - length, length);
    const block = microphone.slice(at, BLOCK);
    if (!history || !block) return 'no';

    budget.left--;
    const verdict = processor.evaluate?.(block, history, feature.sequence ?? 0);
    if (!this.#ground.isCurrent()) return 'no';
    if (!verdict || !isPendingFlag(verdict.counterPending)) throw new Error('No echo verdict');
    const referenceReady = verdict.referenceReady !== false;
    if (verdict.counterPending || (!referenceReady && !feature.referenceAbsent)) {
      return this.#waitForModel();
    }
    if (!isVerdict(verdict)) throw new Error('No echo verdict');
    const reviewed = {
      ...feature,
      valid: verdict.valid,
      residualRatio: verdict.residualRatio,
      counterPending: false,
      referenceReady,
      review,
      producedAt: now(),
    };
    features.set(at, reviewed);
    return reviewed;
  }

  #waitForModel(): 'not yet' {
    this.#waitMs = COLD_MODEL_WAIT_MS;
    return 'not yet';
  }

  #reject(at: number): 'no' {
    this.#options.onFrameDecision?.(at, 'rejected');
    return 'no';
  }
}
