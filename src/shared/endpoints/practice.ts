/*
 * Builds the calls of a practice interview: a session is created, its turns are answered or
 * skipped one by one, then it is ended and its report is read. Answering and skipping share one
 * reader, so the caller goes on from either in the same way. Speech is the exception among the
 * replies, being read as raw bytes with their media type.
 */
import type { PracticeCapabilities } from '#shared/api/capabilities';
import type { InterviewRecord } from '#shared/api/interview';
import type {
  DimensionScore,
  PracticeAnswerRequest,
  PracticeReportOrder,
  PracticeReportReply,
  PracticeSession,
  PracticeSessionRequest,
  PracticeStep,
  PracticeTurn,
} from '#shared/practice/records';
import {
  at,
  type Blanks,
  type Call,
  type CallOptions,
  checked,
  get,
  post,
  put,
  readWith,
  remove,
  withBlanks,
} from '../api/call';
import { AI_TIMEOUT_MS, PRACTICE_TURN_TIMEOUT_MS } from '../api/time-limits';

export interface Speech {
  readonly audio: ArrayBuffer;
  readonly mimeType: string;
}

/**
 * Stands for a turn wherever one appears: in a step, as the current turn, and among the answered
 * ones. Here the blank of `question` is an empty string, while the report's turns use null.
 */
const TURN: Blanks<PracticeTurn> = { question: '', sourceLabel: null };
const DIMENSION: Blanks<DimensionScore> = { note: null, evidence: [null] };
/** Whoever only saves an answer needs no step. */
const readStep = readWith<PracticeStep>({ turn: TURN });

export const practiceEndpoints = {
  getPracticeCapabilities: () => get<PracticeCapabilities>('/practice/capabilities'),
  createPracticeSession: (body: PracticeSessionRequest) =>
    post<{ id: string }>('/practice/sessions', body, { timeoutMs: AI_TIMEOUT_MS }),
  // A caller may change the time limit and, by the type, no other option of the call.
  getPracticeSession: (id: string, limits?: Pick<CallOptions, 'timeoutMs'>) =>
    withBlanks(get<PracticeSession>(at`/practice/sessions/${id}`, limits), {
      company: null,
      position: '',
      current: TURN,
      answered: [TURN],
    }),
  // Leaving `timeoutMs` out gives the usual limit for a turn; skipping has that limit fixed.
  submitPracticeAnswer: (
    id: string,
    turnId: string,
    body: PracticeAnswerRequest,
    timeoutMs = PRACTICE_TURN_TIMEOUT_MS,
  ) =>
    checked(
      post(at`/practice/sessions/${id}/turns/${turnId}/answer`, body, { timeoutMs }),
      readStep,
    ),
  skipPracticeTurn: (id: string, turnId: string, requestKey: string) =>
    checked(
      post(
        at`/practice/sessions/${id}/turns/${turnId}/skip`,
        { requestKey },
        { timeoutMs: PRACTICE_TURN_TIMEOUT_MS },
      ),
      readStep,
    ),
  // The `read` set after the spread replaces how the reply is read, since its body is sound.
  // `signal` lets the caller give up a request under way.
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
    // `buffer` is the whole memory behind the array, not just the part it views, so this relies on
    // `bytes()` filling its buffer. A 10-byte view into 100 bytes would hand on all 100. A reply
    // without a type is taken for `audio/mpeg`.
    read: async (reply) => ({
      audio: (await reply.bytes()).buffer,
      mimeType: reply.headers.get('Content-Type') ?? 'audio/mpeg',
    }),
  }),
  endPracticeSession: (id: string, nativeDurationSeconds?: number) =>
    put<InterviewRecord>(at`/practice/sessions/${id}/end`, { nativeDurationSeconds }),
  // The reply has turns of its own beside those inside `report`, and each has different blanks. A
  // new dimension needs its own line here.
  getPracticeReport: (id: string) =>
    withBlanks(get<PracticeReportReply>(at`/practice/sessions/${id}/report`), {
      turns: [{ question: null }],
      report: {
        dimensions: {
          contentAccuracy: DIMENSION,
          structure: DIMENSION,
          projectDepth: DIMENSION,
          roleFit: DIMENSION,
          delivery: DIMENSION,
        },
        turns: [{ comment: null, betterAnswer: null, fromYourMaterials: null, gapTypes: [null] }],
        topImprovement: { title: null, detail: null },
        strengths: [null],
        secondary: [null],
        nextGoal: { text: null },
      },
    }),
  // Posts without a body to the path that `getPracticeReport` reads. The reply is typed as an
  // order, so the report itself is still to be fetched there.
  retryPracticeReport: (id: string) =>
    post<PracticeReportOrder>(at`/practice/sessions/${id}/report`, undefined, {
      timeoutMs: AI_TIMEOUT_MS,
    }),
  deletePracticeSession: (id: string) => remove(at`/practice/sessions/${id}`),
};
