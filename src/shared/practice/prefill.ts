/*
 * Builds the values that the practice set-up starts with, from one of two sources: the navigation
 * state, which may hold anything and is checked against a schema, or an earlier session together
 * with its row in the list. The caller can replace the session's practice type.
 */
import * as v from 'valibot';
import type { InterviewRecord } from '#shared/api/interview';
import { isRecord } from '#shared/base/is-record';
import { ifValid } from '#shared/base/schemas';
import { USUAL_QUESTION_COUNTS } from './config';
import {
  INTERVIEWER_STYLES,
  PRACTICE_TYPES,
  type PracticeSession,
  type PracticeType,
} from './records';

const sentPrefill = v.object({
  resumeId: ifValid(v.string()),
  position: ifValid(v.string()),
  company: ifValid(v.string()),
  jd: ifValid(v.string()),
  practiceType: ifValid(v.picklist(PRACTICE_TYPES)),
  interviewerStyle: ifValid(v.picklist(INTERVIEWER_STYLES)),
  questionCount: ifValid(v.picklist<readonly number[]>(USUAL_QUESTION_COUNTS)),
  voice: ifValid(v.boolean()),
});

/** What another page hands to the set-up, as `prefill` in the navigation state. */
export type PracticePrefill = Partial<v.InferOutput<typeof sentPrefill>>;

export function readPracticePrefill(navigationState: unknown): PracticePrefill | null {
  const sent = isRecord(navigationState) ? navigationState.prefill : undefined;
  // Null means that no prefill object was sent; an empty object still gives a prefill.
  return isRecord(sent) ? v.parse(sentPrefill, sent) : null;
}

/** Only the session's row in the list knows its résumé and its job description. */
export function practicePrefillFromSession(
  session: PracticeSession,
  row: InterviewRecord | undefined,
  practiceType: PracticeType = session.practiceType,
): PracticePrefill {
  const { position, company, interviewerStyle, questionCount, voice } = session;
  // Without a row, jd is left out altogether; a row that has no job description gives an empty
  // text instead. An empty résumé id is left out too.
  return {
    position,
    company: company ?? '',
    practiceType,
    interviewerStyle,
    questionCount,
    voice,
    ...(row?.resumeId && { resumeId: row.resumeId }),
    ...(row && { jd: row.jdContent ?? '' }),
  };
}
