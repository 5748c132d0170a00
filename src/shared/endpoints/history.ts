/*
 * Builds the calls that list, read, delete and evaluate past interviews, and the one that marks an
 * answer. Pages come in two forms from one builder: with blanks applied for display, or just as
 * the server sent them.
 */
import * as v from 'valibot';
import type {
  InterviewMode,
  InterviewPage,
  InterviewRecord,
  ReviewItem,
} from '#shared/api/interview';
import { at, type Blanks, checked, get, post, put, remove, withBlanks } from '../api/call';
import { AI_TIMEOUT_MS } from '../api/time-limits';

/**
 * Called with nothing, it asks for page 1 with 20 rows and leaves `mode` undefined.
 */
const interviewPage = (page = 1, pageSize = 20, mode?: InterviewMode | 'ALL') =>
  get<InterviewPage>('/interviews', { query: { page, pageSize, mode } });

const TEXTS: Blanks<InterviewRecord> = { company: null, position: null };
const ITEM: Blanks<ReviewItem> = { question: null, comment: null, suggestion: null };

export const historyEndpoints = {
  // The arguments are taken from `interviewPage` itself, so both forms of the page call keep the
  // same parameters and defaults.
  getInterviews: (...which: Parameters<typeof interviewPage>) =>
    withBlanks(interviewPage(...which), { data: [TEXTS] }),
  /** With whatever stands in it: an export tells by the number of rows which page is the last. */
  getWholeInterviewPage: interviewPage,
  getInterview: (id: string) =>
    withBlanks(get<InterviewRecord>(at`/interviews/${id}`), {
      ...TEXTS,
      round: null,
      qaRecords: [{ questionText: null, aiAnswer: '' }],
      report: {
        summary: null,
        strengths: [ITEM, 'comment'],
        weaknesses: [ITEM, 'comment'],
        suggestions: [null],
      },
    }),
  deleteInterview: (id: string) => remove(at`/interviews/${id}`),
  evaluateInterview: (interviewId: string) =>
    post('/ai/evaluate', { interviewId }, { timeoutMs: AI_TIMEOUT_MS }),
  // No wanted state is sent, so only the reply tells which way the mark went. It must name the
  // same `qaId` and hold a boolean; otherwise parsing throws with `INVALID_MARK_RESPONSE`.
  toggleMark: (id: string, qaId: string) =>
    checked(put(at`/interviews/${id}/qa/${qaId}/mark`), (reply) =>
      v.parse(v.object({ id: v.literal(qaId), isMarked: v.boolean() }), reply, {
        message: 'INVALID_MARK_RESPONSE',
      }),
    ),
};
