import type { PracticeCapabilities } from '#shared/api/capabilities';
import type {
  PracticeAnswerRequest,
  PracticeReportOrder,
  PracticeReportReply,
  PracticeSession,
  PracticeSessionRequest,
  PracticeStep,
} from '#shared/practice/records';
import { at, type Call, type CallOptions, get, post, put, remove, withBlanks } from '../api/call';
import { AI_TIMEOUT_MS, PRACTICE_TURN_TIMEOUT_MS } from '../api/time-limits';

export interface Speech {
  readonly audio: ArrayBuffer;
  readonly mimeType: string;
}

export const practiceEndpoints = {
  getPracticeCapabilities: () => get<PracticeCapabilities>('/practice/capabilities'),
  createPracticeSession: (body: PracticeSessionRequest) =>
    post<{ id: string }>('/practice/sessions', body, { timeoutMs: AI_TIMEOUT_MS }),
  getPracticeSession: (id: string, limits?: Pick<CallOptions, 'timeoutMs'>) =>
    withBlanks(get<PracticeSession>(at`/practice/sessions/${id}`, limits), { answered: [{}] }),
  submitPracticeAnswer: (
    id: string,
    turnId: string,
    body: PracticeAnswerRequest,
    timeoutMs = PRACTICE_TURN_TIMEOUT_MS,
  ) => post<PracticeStep>(at`/practice/sessions/${id}/turns/${turnId}/answer`, body, { timeoutMs }),
  skipPracticeTurn: (id: string, turnId: string, requestKey: string) =>
    post<PracticeStep>(
      at`/practice/sessions/${id}/turns/${turnId}/skip`,
      { requestKey },
      { timeoutMs: PRACTICE_TURN_TIMEOUT_MS },
    ),
  getPracticeSpeech: (
    id: string,
    turnId: string,
    rate?: number,
    signal?: AbortSignal,
  ): Call<Speech> => ({
    ...get(at`/practice/sessions/${id}/turns/${turnId}/speech`, {
      query: { rate },
      timeoutMs: AI_TIMEOUT_MS,
      signal,
    }),
    read: async (reply) => ({
      audio: (await reply.bytes()).buffer,
      mimeType: reply.headers.get('Content-Type') ?? 'audio/mpeg',
    }),
  }),
  endPracticeSession: (id: string, nativeDurationSeconds?: number) =>
    put(at`/practice/sessions/${id}/end`, { nativeDurationSeconds }),
  getPracticeReport: (id: string) =>
    withBlanks(get<PracticeReportReply>(at`/practice/sessions/${id}/report`), {
      turns: [{}],
      report: { turns: [{ gapTypes: [] }] },
    }),
  retryPracticeReport: (id: string) =>
    post<PracticeReportOrder>(at`/practice/sessions/${id}/report`, undefined, {
      timeoutMs: AI_TIMEOUT_MS,
    }),
  deletePracticeSession: (id: string) => remove(at`/practice/sessions/${id}`),
};
