/*
 * Builds the calls that accompany an interview from its creation, through its answer style and
 * saved rounds, to its end. Creation can also be followed by a request key, which serves before
 * the caller knows an interview id. Pairing with a phone and the readiness of knowledge are asked
 * under the interview's id.
 */
import type {
  GenerationReadiness,
  InterviewCreateRequest,
  InterviewRecord,
  InterviewSuggestions,
} from '#shared/api/interview';
import type { QaSavePayload } from '#shared/questions/qa-save';
import { at, get, post, put } from '../api/call';
import { KNOWLEDGE_LIMITS } from './knowledge';

export const interviewEndpoints = {
  getInterviewSuggestions: () => get<InterviewSuggestions>('/interviews/suggestions'),
  createInterview: (body: InterviewCreateRequest) => post<InterviewRecord>('/interviews', body),
  endInterview: (id: string) => put<InterviewRecord>(at`/interviews/${id}/end`),
  getCreationReceipt: (requestKey: string) => get(at`/interviews/creation-requests/${requestKey}`),
  closeCreation: (requestKey: string) =>
    post(at`/interviews/creation-requests/${requestKey}/close`),

  // `extra` is spread last, so a field in it named `answerDepth` or `answerTone` would win over
  // the argument.
  updateAnswerStyle: (id: string, answerDepth: string, answerTone: string, extra?: object) =>
    put(at`/interviews/${id}/answer-style`, { answerDepth, answerTone, ...extra }),
  saveQA: (id: string, round: QaSavePayload) => post(at`/interviews/${id}/qa`, round),

  // Dormant, like all pairing with a phone: see `PHONE_PAIR_ENABLED`.
  createPairCode: (id: string) => post(at`/interviews/${id}/pair-codes`, {}),
  getPairStatus: (id: string) => get(at`/interviews/${id}/pair-status`),
  // The digits go along only with consent: with `allow` false, `checkDigits` is undefined even if
  // the caller passed some.
  confirmPair: (id: string, pairId: string, allow: boolean, checkDigits?: string) =>
    post(at`/interviews/${id}/pair/confirm`, {
      pairId,
      allow,
      checkDigits: allow ? checkDigits : undefined,
    }),
  disconnectPair: (id: string) => post(at`/interviews/${id}/pair/disconnect`, {}),

  // Runs under the same limits as the knowledge endpoints: 30 seconds, 64 KiB, and a redirect
  // counts as an error.
  getKnowledgeGenerationReadiness: (id: string) =>
    get<GenerationReadiness>(
      at`/knowledge/interviews/${id}/generation-readiness`,
      KNOWLEDGE_LIMITS,
    ),
};
