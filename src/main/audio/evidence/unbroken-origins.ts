import type { AudioFrameOrigin } from '#shared/audio/audio-origin';
import { type AudioSourceSpan, wholeOriginOf } from '#shared/audio/audio-source-ledger';

/**
 * The origins of spans that are one timed stretch of one capture stream, without a gap there or in
 * what the provider heard. Nothing for any other list.
 */
export function unbrokenOrigins(
  spans: readonly AudioSourceSpan[] | undefined,
  sourceEpoch: number | undefined,
  maxSpans: number,
): AudioFrameOrigin[] {
  if (!spans || spans.length > maxSpans) return [];
  const origins: AudioFrameOrigin[] = [];
  for (const [at, span] of spans.entries()) {
    const origin = wholeOriginOf(span);
    if (origin?.capturedEndMs === undefined || origin.sourceEpoch !== sourceEpoch) return [];
    const follows =
      span.beginSample === spans[at - 1]?.endSample &&
      origin.beginSample === origins.at(-1)?.endSample;
    if (at > 0 && !follows) return [];
    origins.push(origin);
  }
  return origins;
}
