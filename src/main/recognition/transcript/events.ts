/*
 * Turns one lane result into one transcript event, and keeps no state between calls. The speaker
 * goes in front of the sentence key, so equal keys from the two channels stay apart, and a
 * sentence replaces its own partial. Events are placed by arrival, while the provider's times
 * travel separately in an optional span.
 */
import { capturedAudioInterval } from '#shared/audio/audio-source-ledger';
import type { SttChannel } from '#shared/audio/channel';
import { SAMPLES_PER_MS } from '#shared/audio/units';
import type { LanePartial, LaneSentence } from '#shared/recognition/lane-event';
import type { AsrSpan, PartialEvent, SentenceEvent } from '#shared/recognition/transcript-event';

/** A lane's results as the transcript has them, at their time of arrival. */

export const durationMsOf = ({ beginMs, endMs }: LaneSentence) => Math.max(0, endMs - beginMs);

export function partialEvent(
  speaker: SttChannel,
  partial: LanePartial,
  atMs: number,
): PartialEvent {
  const key = `${speaker}:${partial.sentenceKey}`;
  return { type: 'partial', speaker, key, text: partial.text, atMs };
}

export function sentenceEvent(
  speaker: SttChannel,
  sentence: LaneSentence,
  atMs: number,
): SentenceEvent {
  // With an arrival at 5000, a sentence from 0 to 1500 is placed at 3500 to 5000, and its span
  // still says 0 to 1500.
  const asr = asrSpanOf(speaker, sentence);
  return {
    type: 'sentence',
    speaker,
    sentence: {
      key: `${speaker}:${sentence.sentenceKey}`,
      text: sentence.text,
      beginMs: atMs - durationMsOf(sentence),
      endMs: atMs,
      ...(sentence.recovered && { recovered: true }),
      ...(asr && { asr }),
    },
  };
}

/** Ends the candidate's live line, and shows nothing in its place. */
export function closingEvent(sentenceKey: string, atMs: number): SentenceEvent {
  const sentence = { key: `me:${sentenceKey}`, text: '', beginMs: atMs, endMs: atMs };
  return { type: 'sentence', speaker: 'me', sentence };
}

function asrSpanOf(speaker: SttChannel, sentence: LaneSentence): AsrSpan | undefined {
  const { sentenceKey, beginMs, endMs, recovered, sourceTime, audioSource } = sentence;
  const slashAt = sentenceKey.indexOf('/');
  // The session is what stands before the first slash: "run.1/a" gives "run.1". No slash gives -1
  // and an empty session 0, so both end without a span.
  if (recovered || slashAt < 1) return undefined;
  const sample = (ms: number) => Math.round(ms * SAMPLES_PER_MS);
  // Whichever condition fails, the span is still returned, just without a capture.
  const capture =
    speaker === 'interviewer' &&
    sourceTime !== 'estimated' &&
    capturedAudioInterval(audioSource, sample(beginMs), sample(endMs));
  return { session: sentenceKey.slice(0, slashAt), beginMs, endMs, ...(capture && { capture }) };
}
