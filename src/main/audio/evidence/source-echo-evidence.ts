/*
 * Collects measured microphone blocks and later decides whether the stretch of audio under a text
 * was nothing but echo of the system output. `append` admits a block only if its origin and its
 * result pass every check, and stores a copy on a shelf that drops the oldest. `qualifies` cuts
 * the spans of a text along those blocks, and `isProvenEcho` weighs the pieces. A gap, a clock
 * that disagrees or a block that may hold a voice makes the answer false, so echo has to be
 * proven.
 */
import * as v from 'valibot';
import {
  type AudioFrameOrigin,
  clockOffsetMs,
  copyAudioFrameOrigin,
  isCount,
  sampleCount,
} from '#shared/audio/audio-origin';
import {
  type AudioSourceSpan,
  MAX_SOURCE_SAMPLES,
  MAX_SOURCE_SPANS,
} from '#shared/audio/audio-source-ledger';
import { ACOUSTIC_FRAME_SAMPLES as BLOCK } from '#shared/audio/units';
import { wholeBetween } from '#shared/base/schemas';
import type { AcousticMeasurement } from './acoustic-evidence';
import { ACOUSTIC_CLOCK_JITTER_MS } from './acoustic-track';
import {
  copyResult,
  type EchoEvidenceResult,
  INDEPENDENT_RATIO,
  MAX_REFERENCE_HISTORY_SAMPLES,
} from './echo-processor';
import { EvidenceShelf } from './evidence-shelf';
import { unbrokenOrigins } from './unbroken-origins';

const MAX_BLOCKS = MAX_SOURCE_SAMPLES / BLOCK;
const FIT_SAMPLES = 640;
const MAX_DELAY_SAMPLES = 6400;

/** Below this a block is the silence between two words, and proves nothing either way. */
const LOUD_VARIANCE = 4;
/** The share of power from which on the reference explains a block, or the whole stretch. */
const EXPLAINED = 0.9;
const HARDLY_EXPLAINED = 0.3;
/** 300 ms, of which 100 ms are at one delay: a room doesn't change its size, chance fits do. */
const MIN_ECHO_SAMPLES = 4800;
const MIN_STEADY_SAMPLES = 1600;
const MAX_DELAY_STEP_SAMPLES = 8;

const share = v.pipe(v.number(), v.minValue(0), v.maxValue(1));

/**
 * Fields that are optional in `EchoEvidenceResult` are required here. The fit must also agree with
 * itself: its delay and its width have to lie within the available reference, so 1000 samples
 * allow a delay of at most 360.
 */
const fullResult = v.object({
  sequence: v.pipe(v.number(), v.safeInteger(), v.minValue(1)),
  valid: v.boolean(),
  referenceReady: v.boolean(),
  referenceAbsent: v.boolean(),
  echoDominated: v.boolean(),
  microphoneClipped: v.boolean(),
  residualRatio: share,
  microphoneVariance: v.pipe(v.number(), v.finite(), v.minValue(0)),
  referenceFit: v.pipe(
    v.object({
      complete: v.boolean(),
      widthSamples: v.literal(FIT_SAMPLES),
      availableSamples: wholeBetween(0, MAX_REFERENCE_HISTORY_SAMPLES),
      explainedPower: share,
      currentExplainedPower: share,
      delaySamples: wholeBetween(0, MAX_DELAY_SAMPLES),
    }),
    v.check((fit) =>
      fit.availableSamples >= FIT_SAMPLES
        ? fit.complete && fit.delaySamples <= fit.availableSamples - FIT_SAMPLES
        : !fit.complete && fit.explainedPower === 0,
    ),
  ),
});

/** So many samples of one measured block lie under a text. */
interface Piece {
  readonly samples: number;
  readonly result: EchoEvidenceResult;
}

/** How much of a loud block is echo; nothing where it may hold the candidate's voice. */
function echoShare(result: EchoEvidenceResult): number | undefined {
  const { valid, residualRatio, referenceFit: fit } = result;
  if (!fit.complete || result.referenceAbsent) return undefined;
  if (!valid) return fit.currentExplainedPower >= EXPLAINED ? fit.currentExplainedPower : undefined;
  // While the reference isn't ready the residual adds nothing to the score, so the fit of the
  // newest block must then exceed `HARDLY_EXPLAINED` by itself.
  const score = Math.max(fit.currentExplainedPower, result.referenceReady ? 1 - residualRatio : 0);
  return residualRatio < INDEPENDENT_RATIO && score > HARDLY_EXPLAINED ? score : undefined;
}

function isProvenEcho(pieces: readonly Piece[]): boolean {
  let total = 0;
  let power = 0;
  let explained = 0;
  let steady: { samples: number; delay: number } | undefined;
  let longestSteady = 0;
  for (const { samples, result } of pieces) {
    if (result.microphoneClipped) return false;
    total += samples;
    // Silence counts towards the total length, but it ends the steady run and has no weight in the
    // power.
    if (result.microphoneVariance < LOUD_VARIANCE) {
      steady = undefined;
      continue;
    }
    const score = echoShare(result);
    if (score === undefined) return false;
    power += result.microphoneVariance * samples;
    // Weighted by energy, so loud blocks decide: equally long pieces of variance 100 and 10 with
    // shares 0.95 and 0.5 give 100 / 110, about 0.91, which is enough.
    explained += result.microphoneVariance * samples * score;

    const { explainedPower, delaySamples: delay } = result.referenceFit;
    // The delay is compared with the loud block just before, not with the start of the run, so
    // 100, 108, 116 is still one run.
    const before =
      steady && Math.abs(delay - steady.delay) <= MAX_DELAY_STEP_SAMPLES ? steady.samples : 0;
    steady = { samples: explainedPower >= EXPLAINED ? before + samples : 0, delay };
    longestSteady = Math.max(longestSteady, steady.samples);
  }
  // A steady run needs a loud piece, so `power` is above zero by the time it divides. Without
  // pieces the total of 0 already fails.
  return (
    total >= MIN_ECHO_SAMPLES &&
    total <= MAX_SOURCE_SAMPLES &&
    longestSteady >= MIN_STEADY_SAMPLES &&
    explained / power >= EXPLAINED
  );
}

/** Keeps what was measured of the microphone, to prove later that a text was only echo. */
export class SourceEchoEvidence {
  readonly #blocks: EvidenceShelf<AcousticMeasurement>;

  constructor(maxFrames = MAX_BLOCKS) {
    if (!isCount(maxFrames) || maxFrames < 1)
      throw new RangeError('invalid echo evidence capacity');
    const maxEntries = Math.min(maxFrames, MAX_BLOCKS);
    this.#blocks = new EvidenceShelf({ maxEntries, maxSamples: MAX_SOURCE_SAMPLES });
  }

  get size(): number {
    return this.#blocks.size;
  }

  get evidenceEpoch(): number | undefined {
    return this.#blocks.evidenceEpoch;
  }

  clear(): void {
    this.#blocks.clear();
  }

  /**
   * `put` comes last because it changes the shelf. Blocks must start on a multiple of `BLOCK`,
   * since `qualifies` looks them up by that position.
   */
  append(told: AudioFrameOrigin, evidenceEpoch: number, result: EchoEvidenceResult): boolean {
    const origin = copyAudioFrameOrigin(told, BLOCK);
    return (
      origin?.capturedEndMs !== undefined &&
      sampleCount(origin) === BLOCK &&
      origin.beginSample % BLOCK === 0 &&
      isCount(evidenceEpoch) &&
      v.is(fullResult, result) &&
      this.#blocks.put({ origin, evidenceEpoch, result: copyResult(result) })
    );
  }

  qualifies(spans: readonly AudioSourceSpan[] | undefined): boolean {
    const pieces: Piece[] = [];
    for (const origin of unbrokenOrigins(spans, this.#blocks.sourceEpoch, MAX_SOURCE_SPANS)) {
      for (let at = origin.beginSample; at < origin.endSample; ) {
        // Spans needn't start on a block: with blocks of 320, samples 500 to 1000 become pieces of
        // 140, 320 and 40.
        const block = this.#blocks.at(at - (at % BLOCK));
        if (!block || !onOneClock(block.origin, origin)) return false;
        const end = Math.min(block.origin.endSample, origin.endSample);
        pieces.push({ samples: end - at, result: block.result });
        at = end;
      }
    }
    return isProvenEcho(pieces);
  }
}

function onOneClock(a: AudioFrameOrigin, b: AudioFrameOrigin): boolean {
  // An origin without a clock offset gives NaN, which fails the comparison and so agrees with
  // nothing.
  const apartMs = (clockOffsetMs(a) ?? Number.NaN) - (clockOffsetMs(b) ?? Number.NaN);
  return Math.abs(apartMs) <= ACOUSTIC_CLOCK_JITTER_MS;
}
