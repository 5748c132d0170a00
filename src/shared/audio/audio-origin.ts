import { SAMPLES_PER_MS } from '#shared/audio/units';

/**
 * Where a stretch of 16 kHz audio was captured. It may cover fewer samples than its frame has: then
 * it tells of the leading ones.
 */
export interface AudioFrameOrigin {
  /** The channel's capture stream; each device switch begins a new one, at sample 0. */
  readonly sourceEpoch: number;
  readonly beginSample: number;
  /** One past the last sample. */
  readonly endSample: number;
  /** When `endSample` was reached, on the capture module's clock. */
  readonly capturedEndMs?: number;
}

/** A position or an epoch: a whole number from 0 on. */
export function isCount(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) >= 0;
}

/** Whether two positions enclose at least one sample. */
export function isSampleRange(beginSample: number, endSample: number): boolean {
  return isCount(beginSample) && isCount(endSample) && endSample > beginSample;
}

export function sampleCount(range: { beginSample: number; endSample: number }): number {
  return range.endSample - range.beginSample;
}

/** An origin, with its time where there is one. */
export function audioFrameOrigin(
  sourceEpoch: number,
  beginSample: number,
  endSample: number,
  capturedEndMs: number | undefined,
): AudioFrameOrigin {
  const range = { sourceEpoch, beginSample, endSample };
  return capturedEndMs === undefined ? range : { ...range, capturedEndMs };
}

/** When a position of the origin's stream was captured, as far as the origin tells. */
export function capturedAtMs(origin: AudioFrameOrigin, sample: number): number | undefined {
  if (origin.capturedEndMs === undefined) return undefined;
  return origin.capturedEndMs - (origin.endSample - sample) / SAMPLES_PER_MS;
}

/** Origins of one stream that agree on this lie on one undisturbed clock. */
export function clockOffsetMs(origin: AudioFrameOrigin): number | undefined {
  return capturedAtMs(origin, 0);
}

/** A copy of the origin if it is valid for a frame of so many samples. */
export function copyAudioFrameOrigin(
  origin: AudioFrameOrigin | undefined,
  samples: number,
): AudioFrameOrigin | undefined {
  if (!origin) return undefined;
  const { sourceEpoch, beginSample, endSample, capturedEndMs } = origin;
  const valid =
    isCount(sourceEpoch) &&
    isSampleRange(beginSample, endSample) &&
    endSample - beginSample <= samples &&
    (capturedEndMs === undefined || Number.isFinite(capturedEndMs));
  return valid ? audioFrameOrigin(sourceEpoch, beginSample, endSample, capturedEndMs) : undefined;
}

/** The origin of a part of a frame, as far as the frame's own origin reaches. */
export function sliceAudioFrameOrigin(
  origin: AudioFrameOrigin | undefined,
  offset: number,
  samples: number,
): AudioFrameOrigin | undefined {
  if (!origin || !isCount(offset) || !isCount(samples)) return undefined;
  const begin = origin.beginSample + offset;
  const end = Math.min(origin.endSample, begin + samples);
  if (begin >= end) return undefined;
  return audioFrameOrigin(origin.sourceEpoch, begin, end, capturedAtMs(origin, end));
}
