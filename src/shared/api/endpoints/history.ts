/*
 * Describes the calls for stored interviews: reading, deleting, evaluating and marking. Only the
 * mark's reply is checked at run time.
 */
import * as v from 'valibot';
import type { InterviewMode, InterviewPage, InterviewRecord } from '#shared/api/interview';
import { at, checked, get, post, put, remove } from '../call';
import { AI_TIMEOUT_MS } from '../time-limits';

export const historyEndpoints = {
  getInterviews: (page = 1, pageSize = 20, mode?: InterviewMode | 'ALL') =>
    get<InterviewPage>('/interviews', { query: { page, pageSize, mode } }),
  getInterview: (id: string) => get<InterviewRecord>(at`/interviews/${id}`),
  deleteInterview: (id: string) => remove(at`/interviews/${id}`),
  evaluateInterview: (interviewId: string) =>
    post('/ai/evaluate', { interviewId }, { timeoutMs: AI_TIMEOUT_MS }),
  // The request carries no wanted state, so the new one has to be read from `isMarked`. A reply
  // that names another record than `qaId` fails as well.
  toggleMark: (id: string, qaId: string) =>
    checked(put(at`/interviews/${id}/qa/${qaId}/mark`), (reply) =>
      v.parse(v.object({ id: v.literal(qaId), isMarked: v.boolean() }), reply, {
        message: 'INVALID_MARK_RESPONSE',
      }),
    ),
};
