import {
  type AnswerRevisionPage,
  MAX_REVISION_NUMBER,
  parseAnswerRevision,
  parseAnswerRevisionPage,
} from '#shared/knowledge/answers/revisions';
import { parseAnswerSources, parseExpansionSources } from '#shared/knowledge/answers/sources';
import { pairRoundHeader } from '#shared/questions/round-header';
import { at, type Call, checked, get, post } from '../api/call';
import { NO_TIME_LIMIT, REQUEST_TIMEOUT_MS } from '../api/time-limits';

/** An answer may be long, but not silent: while it runs, later rounds wait with their saving. */
const STREAM = { timeoutMs: NO_TIME_LIMIT, idleMs: REQUEST_TIMEOUT_MS };

/** What the core asks during an interview. */
export const answerEndpoints = {
  /** The verdict, `{ isQuestion, refinedQuestion? }`, comes in an envelope or bare. */
  detectQuestion: (interviewId: string, text: string, timeoutMs: number): Call => ({
    ...post('/ai/detect-question', { interviewId, text }, { timeoutMs }),
    read: (reply) => reply.json(),
  }),
  /**
   * Its reply is a stream of lines `data: {"chunk":"…"}`, the last one `data: {"isEnd":true}`, or
   * `data: {"errorCode":"…","message":"…"}` in place of an answer. That to `expandConcept` is the same.
   */
  generateAnswer: (interviewId: string, questionText: string, roundNum: number) =>
    post(
      '/ai/generate-answer',
      { interviewId, questionText },
      { ...STREAM, headers: pairRoundHeader(roundNum) },
    ),
  expandConcept: (interviewId: string, prompt: string) =>
    post('/ai/expand-concept', { interviewId, prompt }, STREAM),
};

const answerPath = (interviewId: string, qaId: string): string =>
  at`/knowledge/interviews/${interviewId}/answers/${qaId}`;

/** What pages read about a saved knowledge answer. */
export const savedAnswerEndpoints = {
  getAnswerRevision: (interviewId: string, qaId: string, revisionId: string) =>
    checked(get(answerPath(interviewId, qaId) + at`/revisions/${revisionId}`), (data) =>
      parseAnswerRevision(data, interviewId, qaId, revisionId),
    ),
  getAnswerRevisions(interviewId: string, qaId: string, before?: number): Call<AnswerRevisionPage> {
    const isCursor = (n: number) => Number.isInteger(n) && n >= 1 && n <= MAX_REVISION_NUMBER;
    if (before !== undefined && !isCursor(before)) throw new Error('ANSWER_CURSOR_INVALID');
    return checked(
      get(`${answerPath(interviewId, qaId)}/revisions`, { query: { before } }),
      (data) => parseAnswerRevisionPage(data, interviewId, qaId, before),
    );
  },
  /** `revisionId` is null for an answer that has no revisions. */
  getAnswerSources(interviewId: string, qaId: string, revisionId: string | null) {
    const revision = revisionId === null ? '' : at`/revisions/${revisionId}`;
    return checked(get(`${answerPath(interviewId, qaId)}${revision}/sources`), (data) =>
      parseAnswerSources(data, qaId, revisionId),
    );
  },
  getExpansionSources: (interviewId: string, expansionId: string) =>
    checked(
      get(at`/knowledge/interviews/${interviewId}/expansion-results/${expansionId}/sources`),
      (data) => parseExpansionSources(data, expansionId),
    ),
};
