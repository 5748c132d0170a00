/*
 * Checks unknown values against the schemas of four event kinds and rebuilds them from the known
 * fields. A flaw in a required field refuses the whole event, while a bad optional detail of a
 * sentence is only left out.
 */
import * as v from 'valibot';
import { STT_CHANNELS } from '#shared/audio/channel';
import { ifValid } from '#shared/base/schemas';
import type { TranscriptEvent } from '#shared/recognition/transcript-event';

/**
 * Infinity would pass v.number() alone, and later sums of times couldn't use it.
 */
const Time = v.pipe(v.number(), v.finite());
const speaker = v.picklist(STT_CHANNELS);
const span = { beginMs: Time, endMs: Time };

/**
 * A `recovered` other than true and an `asr` of the wrong shape vanish without costing the
 * sentence.
 */
const Sentence = v.pipe(
  v.object({
    key: v.string(),
    text: v.string(),
    ...span,
    recovered: v.optional(v.unknown()),
    asr: ifValid(v.object({ session: v.string(), ...span })),
  }),
  v.transform(({ recovered, asr, ...sentence }) => ({
    ...sentence,
    ...(recovered === true && { recovered: true as const }),
    ...(asr && { asr }),
  })),
);

/**
 * A missing reason is fine, but null refuses the mark.
 */
const Gap = v.pipe(
  v.object({
    type: v.literal('mark'),
    kind: v.literal('gap'),
    seconds: v.pipe(Time, v.minValue(0)),
    atMs: Time,
    reason: v.optional(v.picklist(['network', 'unconfirmed-speaker'])),
  }),
  v.transform(({ reason, ...gap }) => ({ ...gap, ...(reason && { reason }) })),
);

const EventSchema = v.union([
  v.object({ type: v.literal('partial'), speaker, key: v.string(), text: v.string(), atMs: Time }),
  v.object({ type: v.literal('sentence'), speaker, sentence: Sentence }),
  v.object({
    type: v.literal('question'),
    key: v.string(),
    round: v.pipe(v.number(), v.safeInteger()),
    state: v.picklist(['candidate', 'committed', 'cleared']),
  }),
  Gap,
]);

/** Only what the core may say, with nothing but the known fields: the panel's actions are not. */
export function parseTranscriptEvent(value: unknown): TranscriptEvent | undefined {
  const read = v.safeParse(EventSchema, value);
  return read.success ? read.output : undefined;
}
