/*
 * Describes the data that requests about a practice may carry, as valibot schemas built from a few
 * small shared pieces for keys, counts and limited text. The object schemas are strict, so an
 * unknown field makes the whole body fail instead of being dropped.
 */
import * as v from 'valibot';
import { POSITION_CATEGORIES } from '#shared/launch/answer-profile';
import { INTERVIEWER_STYLES, PRACTICE_TYPES } from '#shared/practice/records';

export const QUESTION_COUNTS = [3, 5, 8];

const Key = v.pipe(v.string(), v.uuid());
const Count = v.pipe(v.number(), v.integer(), v.minValue(0));
/**
 * Only the check trims: the text passes on with its outer spaces, and these count towards max.
 */
const words = (max: number) =>
  v.pipe(
    v.string(),
    v.maxLength(max),
    v.check((text) => text.trim() !== '', 'must not be blank'),
  );

export const Creation = v.strictObject({
  requestKey: Key,
  resumeId: v.string(),
  position: words(100),
  company: v.exactOptional(words(100)),
  jdContent: v.exactOptional(words(20_000)),
  round: words(30),
  positionCategory: v.picklist(POSITION_CATEGORIES),
  practiceType: v.picklist(PRACTICE_TYPES),
  interviewerStyle: v.picklist(INTERVIEWER_STYLES),
  questionCount: v.picklist(QUESTION_COUNTS),
  voice: v.boolean(),
  presenter: v.literal('mascot'),
  knowledgeSelection: v.exactOptional(v.unknown()),
  jobTargetId: v.exactOptional(v.string()),
  jobScheduleId: v.exactOptional(v.string()),
  source: v.exactOptional(v.literal('onboarding')),
});

/**
 * durationMs has to be a whole number here, while the one inside speechStats may have a fraction.
 */
export const Answer = v.strictObject({
  requestKey: Key,
  text: words(20_000),
  inputMode: v.picklist(['VOICE', 'TEXT']),
  durationMs: Count,
  speechStats: v.exactOptional(
    v.strictObject({
      durationMs: v.pipe(v.number(), v.minValue(0)),
      charCount: Count,
      charsPerMinute: Count,
      longPauses: Count,
      fillerCount: Count,
    }),
  ),
});

export const Skip = v.strictObject({ requestKey: Key });
export const End = v.strictObject({ nativeDurationSeconds: v.exactOptional(Count) });
/**
 * The rates are strings, so the number 1 fails. null is accepted, a missing value isn't.
 */
export const Rate = v.nullable(v.picklist(['0.9', '1', '1.1']));
