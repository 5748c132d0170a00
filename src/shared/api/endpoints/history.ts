import type { InterviewMode, InterviewPage, InterviewRecord } from '#shared/api/interview';
import { at, get, post, put, remove } from '../call';
import { AI_TIMEOUT_MS } from '../time-limits';

export const historyEndpoints = {
  getInterviews: (page = 1, pageSize = 20, mode?: InterviewMode | 'ALL') =>
    get<InterviewPage>('/interviews', { query: { page, pageSize, mode } }),
  getInterview: (id: string) => get<InterviewRecord>(at`/interviews/${id}`),
  deleteInterview: (id: string) => remove(at`/interviews/${id}`),
  evaluateInterview: (interviewId: string) =>
    post('/ai/evaluate', { interviewId }, { timeoutMs: AI_TIMEOUT_MS }),
  toggleMark: (id: string, qaId: string) => put(at`/interviews/${id}/qa/${qaId}/mark`),
};
