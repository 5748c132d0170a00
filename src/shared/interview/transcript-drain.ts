import * as v from 'valibot';

const DrainSchema = v.object({
  type: v.literal('drain'),
  interviewId: v.pipe(v.string(), v.nonEmpty()),
  generation: v.pipe(v.number(), v.safeInteger()),
  token: v.pipe(v.number(), v.safeInteger(), v.minValue(1)),
});

/** Travels behind the last words on the transcript stream: who has seen it has seen them all. */
export type TranscriptDrain = v.InferOutput<typeof DrainSchema>;

/** The barrier itself and no copy, since the page hands it back as it came. */
export function parseTranscriptDrain(value: unknown): TranscriptDrain | undefined {
  return v.is(DrainSchema, value) ? value : undefined;
}
