/** Whether a live interview runs, as far as a page has heard. */
export interface InterviewActivity {
  interviewActive: boolean;
  interviewStateKnown: boolean;
  /** Grows with every value taken over, so that an answer can be told from newer news. */
  interviewStateRevision: number;
}

/**
 * Takes over a value from the core. The answer to a question comes with the revision that the
 * question was asked at: by the time it arrives, an event may have said more.
 */
export function applyInterviewActivity(
  activity: InterviewActivity,
  active: unknown,
  expectedRevision?: number,
): InterviewActivity {
  const { interviewStateRevision: revision } = activity;
  if (typeof active !== 'boolean') return activity;
  if (expectedRevision !== undefined && expectedRevision !== revision) return activity;
  return {
    interviewActive: active,
    interviewStateKnown: true,
    interviewStateRevision: revision + 1,
  };
}
