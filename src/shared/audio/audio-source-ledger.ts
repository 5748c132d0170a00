import {
  type AudioFrameOrigin,
  capturedAtMs,
  clockOffsetMs,
  copyAudioFrameOrigin,
  isSampleRange,
  sampleCount,
  sliceAudioFrameOrigin,
} from '#shared/audio/audio-origin';

/** No sentence is longer than these 30 s, so nobody asks further back. */
export const MAX_SOURCE_SAMPLES = 480_000;
export const MAX_SOURCE_SPANS = 1024;
/** Stamps of one device differ by this much without anything having been lost in between. */
export const AUDIO_CAPTURE_CLOCK_TOLERANCE_MS = 4;

/** A chunk that a provider's session has written, by its positions in that session's stream. */
export interface AudioWrite {
  readonly beginSample: number;
  readonly endSample: number;
  readonly kind: 'audio' | 'keepalive';
  readonly origin?: AudioFrameOrigin | undefined;
}

/** A stretch of a session's stream, and where its audio came from. */
export interface AudioSourceSpan {
  readonly beginSample: number;
  readonly endSample: number;
  readonly kind: 'captured' | 'keepalive' | 'unknown';
  /** Only captured audio has an origin. It is exactly as long as the span. */
  readonly origin?: AudioFrameOrigin;
}

/** A stretch of time on the capture module's clock, which both channels share. */
export interface CaptureInterval {
  readonly sourceEpoch: number;
  readonly beginMs: number;
  readonly endMs: number;
}

export interface LedgerBounds {
  maxSamples?: number;
  maxEntries?: number;
}

/** The bounds that were asked for, brought between 1 and what is ever kept. */
export function readLedgerBounds(asked: LedgerBounds, failure: string): Required<LedgerBounds> {
  const bound = (value: number | undefined, cap: number) => {
    if (Number.isNaN(value)) throw new RangeError(failure);
    return Math.max(1, Math.min(cap, Math.floor(value ?? cap)));
  };
  return {
    maxSamples: bound(asked.maxSamples, MAX_SOURCE_SAMPLES),
    maxEntries: bound(asked.maxEntries, MAX_SOURCE_SPANS),
  };
}

/** The origin of a span that is captured audio from its first sample to its last. */
export function wholeOriginOf(span: AudioSourceSpan): AudioFrameOrigin | undefined {
  if (span.kind !== 'captured' || !isSampleRange(span.beginSample, span.endSample)) return;
  const origin = copyAudioFrameOrigin(span.origin, sampleCount(span));
  return origin && sampleCount(origin) === sampleCount(span) ? origin : undefined;
}

/** Cuts spans to a range. All or nothing: empty unless captured audio covers the whole of it. */
export function sliceAudioSourceSpans(
  spans: readonly AudioSourceSpan[] | undefined,
  beginSample: number,
  endSample: number,
): AudioSourceSpan[] {
  if (!spans || spans.length > MAX_SOURCE_SPANS) return [];
  if (!isSampleRange(beginSample, endSample) || endSample - beginSample > MAX_SOURCE_SAMPLES) {
    return [];
  }
  const covering: AudioSourceSpan[] = [];
  let cursor = beginSample;
  let previousEnd = 0;
  for (const span of spans) {
    if (!isSampleRange(span.beginSample, span.endSample) || span.beginSample < previousEnd) break;
    previousEnd = span.endSample;
    if (span.endSample <= cursor) continue;
    if (span.beginSample > cursor || !wholeOriginOf(span)) break;
    const end = Math.min(span.endSample, endSample);
    covering.push(clip(span, cursor, end));
    if (end === endSample) return covering;
    cursor = end;
  }
  return [];
}

/** When a range of the stream was captured, if all of it lies on one undisturbed clock. */
export function capturedAudioInterval(
  spans: readonly AudioSourceSpan[] | undefined,
  beginSample: number,
  endSample: number,
): CaptureInterval | undefined {
  const origins = sliceAudioSourceSpans(spans, beginSample, endSample).flatMap(
    (span) => span.origin ?? [],
  );
  const [first] = origins;
  if (!first) return undefined;
  const referenceMs = clockOffsetMs(first) ?? Number.NaN;
  const onOneClock = origins.every(
    (origin, at) =>
      origin.sourceEpoch === first.sourceEpoch &&
      origin.beginSample >= (origins[at - 1]?.endSample ?? 0) &&
      Math.abs((clockOffsetMs(origin) ?? Number.NaN) - referenceMs) <=
        AUDIO_CAPTURE_CLOCK_TOLERANCE_MS,
  );
  const beginMs = capturedAtMs(first, first.beginSample);
  const endMs = origins.at(-1)?.capturedEndMs;
  if (!onOneClock || beginMs === undefined || endMs === undefined || endMs <= beginMs) return;
  return { sourceEpoch: first.sourceEpoch, beginMs, endMs };
}

function clip(span: AudioSourceSpan, beginSample: number, endSample: number): AudioSourceSpan {
  const offset = beginSample - span.beginSample;
  const origin = sliceAudioFrameOrigin(span.origin, offset, endSample - beginSample);
  return { beginSample, endSample, kind: span.kind, ...(origin && { origin }) };
}

function unknownSpan(beginSample: number, endSample: number): AudioSourceSpan {
  return { beginSample, endSample, kind: 'unknown' };
}

/**
 * A provider hears captured audio, filler and replays back to back, and times its results on that
 * one stream. The ledger knows what each stretch of it was.
 */
export class AudioSourceLedger {
  readonly #bounds: Required<LedgerBounds>;
  /** Without holes, up to the written end. */
  #spans: AudioSourceSpan[] = [];
  #writtenEnd = 0;
  #hasCapturedSource = false;

  constructor(bounds: LedgerBounds = {}) {
    this.#bounds = readLedgerBounds(bounds, 'invalid audio-source ledger bounds');
  }

  get size(): number {
    return this.#spans.length;
  }

  /** Stays true after the captured audio itself has been forgotten. */
  get hasCapturedSource(): boolean {
    return this.#hasCapturedSource;
  }

  clear(): void {
    this.#spans = [];
    this.#writtenEnd = 0;
    this.#hasCapturedSource = false;
  }

  /** Refuses a write that is empty or goes back in the stream. */
  append(write: AudioWrite): boolean {
    const { beginSample, endSample, kind } = write;
    if (!isSampleRange(beginSample, endSample) || beginSample < this.#writtenEnd) return false;
    if (beginSample > this.#writtenEnd) {
      this.#spans.push(unknownSpan(this.#writtenEnd, beginSample));
    }

    const origin =
      kind === 'audio' ? copyAudioFrameOrigin(write.origin, sampleCount(write)) : undefined;
    const capturedEnd = beginSample + (origin ? sampleCount(origin) : 0);
    if (origin) {
      this.#spans.push({ beginSample, endSample: capturedEnd, kind: 'captured', origin });
      this.#hasCapturedSource = true;
    }
    if (capturedEnd < endSample) {
      const rest = kind === 'keepalive' ? 'keepalive' : 'unknown';
      this.#spans.push({ beginSample: capturedEnd, endSample, kind: rest });
    }
    this.#writtenEnd = endSample;
    this.#evict();
    return true;
  }

  /** The spans that cover a range exactly; what is forgotten or not yet written is unknown. */
  lookup(beginSample: number, endSample: number): AudioSourceSpan[] {
    if (!isSampleRange(beginSample, endSample)) return [];
    const found: AudioSourceSpan[] = [];
    let cursor = beginSample;
    for (const span of this.#spans) {
      if (span.endSample <= cursor) continue;
      if (span.beginSample >= endSample) break;
      if (cursor < span.beginSample) found.push(unknownSpan(cursor, span.beginSample));
      const end = Math.min(span.endSample, endSample);
      found.push(clip(span, Math.max(cursor, span.beginSample), end));
      cursor = end;
      if (cursor === endSample) break;
    }
    if (cursor < endSample) found.push(unknownSpan(cursor, endSample));
    return found;
  }

  #evict(): void {
    const spans = this.#spans;
    const oldest = this.#writtenEnd - this.#bounds.maxSamples;
    while (spans[0] && spans[0].endSample <= oldest) spans.shift();
    const [first] = spans;
    if (first && first.beginSample < oldest) spans[0] = clip(first, oldest, first.endSample);
    spans.splice(0, spans.length - this.#bounds.maxEntries);
  }
}
