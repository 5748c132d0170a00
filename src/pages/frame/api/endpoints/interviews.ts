/*
 * Ties each interview, pairing and knowledge request to its path, method and body. Every method
 * hands straight on to the helpers of `../call` and returns what they give, so nothing is kept
 * here and failures reach the caller. Paths that hold an id are built with the `at` tag, fixed
 * ones are plain strings.
 */
import type { KnowledgeCapabilities } from '#shared/api/capabilities';
import type {
  GenerationReadiness,
  InterviewCreateRequest,
  InterviewMode,
  InterviewPage,
  InterviewRecord,
} from '#shared/api/interview';
import { at, get, post, put, remove } from '../call';
import { AI_TIMEOUT_MS } from '../time-limits';

export const interviewEndpoints = {
  getInterviewSuggestions: () => get('/interviews/suggestions'),
  getInterviews: (page = 1, pageSize = 20, mode?: InterviewMode | 'ALL') =>
    get<InterviewPage>('/interviews', { query: { page, pageSize, mode } }),
  getInterview: (id: string) => get<InterviewRecord>(at`/interviews/${id}`),
  createInterview: (body: InterviewCreateRequest) => post<InterviewRecord>('/interviews', body),
  endInterview: (id: string) => put<InterviewRecord>(at`/interviews/${id}/end`),
  deleteInterview: (id: string) => remove(at`/interviews/${id}`),
  // The one request here with a time limit of its own, `AI_TIMEOUT_MS`; the others pass none.
  evaluateInterview: (interviewId: string) =>
    post('/ai/evaluate', { interviewId }, { timeoutMs: AI_TIMEOUT_MS }),

  // `extra` is spread last, so a key it shares with the arguments wins: an `answerTone` in it
  // replaces the one given before.
  updateAnswerStyle: (id: string, answerDepth: string, answerTone: string, extra?: object) =>
    put(at`/interviews/${id}/answer-style`, { answerDepth, answerTone, ...extra }),
  saveQA: (id: string, round: object) => post(at`/interviews/${id}/qa`, round),
  // Carries no wanted state, only which round is meant.
  toggleMark: (id: string, qaId: string) => put(at`/interviews/${id}/qa/${qaId}/mark`),
  detectQuestion: (text: string) => post('/ai/detect-question', { text }),

  createPairCode: (id: string) => post(at`/interviews/${id}/pair-codes`, {}),
  getPairStatus: (id: string) => get(at`/interviews/${id}/pair-status`),
  // Digits go along only with a yes. With `allow` false they are undefined even if the caller gave
  // some, and JSON leaves such a key out.
  confirmPair: (id: string, pairId: string, allow: boolean, checkDigits?: string) =>
    post(at`/interviews/${id}/pair/confirm`, {
      pairId,
      allow,
      checkDigits: allow ? checkDigits : undefined,
    }),
  disconnectPair: (id: string) => post(at`/interviews/${id}/pair/disconnect`, {}),

  getKnowledgeCapabilities: () => get<KnowledgeCapabilities>('/knowledge/capabilities'),
  getKnowledgeGenerationReadiness: (id: string) =>
    get<GenerationReadiness>(at`/knowledge/interviews/${id}/generation-readiness`),

  healthCheck: () => get('/system/health'),
};
