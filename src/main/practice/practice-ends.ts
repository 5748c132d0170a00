/*
 * Tells the general keeper of ends what is particular to a practice: the shape of a kept answer,
 * the requests that send answers and ends, and which refusals mean that the session is already
 * over.
 */
import * as v from 'valibot';
import { isRecord } from '#shared/base/is-record';
import { practiceEndpoints } from '#shared/endpoints/practice';
import type { AnswerInHand } from '#shared/practice/core-link';
import { INPUT_MODES } from '#shared/practice/records';
import type { SpeechStats } from '#shared/practice/speech-stats';
import type { SessionKind } from '../interview/index';

export const HeldAnswer = v.object({
  turnId: v.string(),
  request: v.object({
    requestKey: v.string(),
    text: v.string(),
    inputMode: v.picklist(INPUT_MODES),
    durationMs: v.number(),
    speechStats: v.exactOptional(v.custom<SpeechStats>(isRecord)),
  }),
});

/** How a practice ends. */
export const PRACTICES: SessionKind<AnswerInHand> = {
  code: 'PRACTICE_END',
  folders: { ends: 'practice-end-intents', answers: 'unsent-practice-answers' },
  serverTimed: true,
  answer: HeldAnswer,
  save: (id, { turnId, request }) => practiceEndpoints.submitPracticeAnswer(id, turnId, request),
  // The first try after that comes within a minute.
  waitWhileStuckMs: 45_000,
  keepTryingMs: 8000,
  end: ({ interviewId, nativeDurationSeconds }) =>
    practiceEndpoints.endPracticeSession(interviewId, nativeDurationSeconds ?? undefined),
  // Status and error code must both fit. A proxy's bare 404 says nothing about the session, and
  // taking it for an end would drop one the server never got.
  isOver: ({ status, refusal }) =>
    (status === 404 && refusal?.errorCode === 'PRACTICE_NOT_FOUND') ||
    (status === 409 && refusal?.errorCode === 'PRACTICE_SESSION_ENDED'),
  rejections: [400, 401, 403],
};
