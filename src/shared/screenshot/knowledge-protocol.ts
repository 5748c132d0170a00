import * as v from 'valibot';
import type { KnowledgePhase } from '#shared/knowledge/answers/snapshot';
import {
  isTerminal,
  type KnowledgeStatus,
  MAX_QUESTION_CHARS,
  parseKnowledgeStatus,
  readUnacceptedCancellation,
  type UnacceptedCancellation,
} from '#shared/knowledge/answers/status';
import { Identifier, knowledgeObject, Timestamp } from '#shared/knowledge/answers/strict';
import { allDistinct, demand, filledText, readReply } from '#shared/knowledge/checks';

const INVALID = 'KNOWLEDGE_SCREENSHOT_PROTOCOL_INVALID';
const MAX_RECOGNIZED_CHARS = 6000;

export const QUESTION_ID = /^q[1-8]$/;

const OPEN_STATES = ['PREPARING', 'RECOGNIZING', 'AWAITING_SELECTION', 'READY'] as const;
const CLOSED_STATES = ['NO_QUESTION', 'UNREADABLE', 'CANCELED', 'EXPIRED', 'FAILED'] as const;

const Head = v.object({
  protocolVersion: v.literal(1),
  id: Identifier,
  interviewId: v.string(),
  operationId: v.string(),
  /** The answer is an operation of its own, which the server names. */
  answerOperationId: Identifier,
  state: v.picklist([...OPEN_STATES, ...CLOSED_STATES]),
  expiresAt: Timestamp,
});

const Question = v.object({
  id: v.pipe(v.string(), v.regex(QUESTION_ID)),
  text: filledText(MAX_QUESTION_CHARS),
  type: v.picklist(['algorithm', 'code_reading', 'system_design', 'pattern', 'other']),
});

const Recognition = v.object({
  status: v.literal('QUESTIONS'),
  questions: v.pipe(v.array(v.unknown()), v.minLength(1), v.maxLength(8)),
  requiresSelection: v.boolean(),
});

const Closing = v.strictObject({
  protocolVersion: v.literal(1),
  interviewId: Identifier,
  operationId: Identifier,
  state: v.literal('CANCELED'),
  unacceptedCancellation: v.unknown(),
});

export type KnowledgeScreenshotQuestion = v.InferOutput<typeof Question>;

export interface KnowledgeScreenshotRecognition {
  status: 'QUESTIONS';
  questions: KnowledgeScreenshotQuestion[];
  requiresSelection: boolean;
}

export type KnowledgeScreenshotStatus = v.InferOutput<typeof Head> & {
  recognition: KnowledgeScreenshotRecognition | null;
  selectedQuestion: KnowledgeScreenshotQuestion | null;
  answer: KnowledgeStatus | null;
};

/** The server closed an upload that it had never accepted. */
export type KnowledgeScreenshotCancellation = v.InferOutput<typeof Closing> & {
  unacceptedCancellation: UnacceptedCancellation;
};

export type KnowledgeScreenshotResolution =
  KnowledgeScreenshotStatus | KnowledgeScreenshotCancellation;

export type KnowledgeScreenshotResult = KnowledgeScreenshotResolution | KnowledgeStatus;

export type KnowledgeScreenshotStep =
  | { phase: 'DELTA'; text: string }
  | { phase: 'RECOVERABLE'; blocked?: true }
  | { phase: 'STATE'; result: KnowledgeScreenshotResult };

/** One step of a screenshot operation, as the core tells it. Later ones have higher revisions. */
export type KnowledgeScreenshotUpdate = KnowledgeScreenshotStep & {
  interviewId: string | undefined;
  operationId: string;
  revision: number;
};

export function isScreenshotCancellation(
  result: KnowledgeScreenshotResult,
): result is KnowledgeScreenshotCancellation {
  return 'unacceptedCancellation' in result;
}

/** Once there is an answer, it alone says whether the operation has ended. */
export function screenshotPhase(result: KnowledgeScreenshotResolution): KnowledgePhase {
  if (isScreenshotCancellation(result)) return 'CANCELED';
  const { answer, state } = result;
  if (answer) return isTerminal(answer.state) ? answer.state : 'RECOVERABLE';
  if (OPEN_STATES.some((open) => open === state)) return 'RECOVERABLE';
  return state === 'CANCELED' ? state : 'FAILED';
}

/** Whether a stored answer, if there is one, is that of the question chosen in the picture. */
export function answersSelection(
  { qa }: KnowledgeStatus,
  selected: KnowledgeScreenshotQuestion | null,
): boolean {
  return (
    !qa || (qa.sourceType === 'screenshot' && (!selected || qa.questionText === selected.text))
  );
}

const readQuestion = (raw: unknown) => readReply(Question, knowledgeObject(raw), INVALID);

function readRecognition(raw: unknown): KnowledgeScreenshotRecognition {
  const recognition = readReply(Recognition, knowledgeObject(raw), INVALID);
  const questions = recognition.questions.map(readQuestion);
  const chars = questions.reduce((sum, { text }) => sum + text.length, 0);
  const areDistinct = allDistinct(questions.map(({ id }) => id));
  demand(areDistinct && chars <= MAX_RECOGNIZED_CHARS, INVALID);
  demand(recognition.requiresSelection === questions.length > 1, INVALID);
  return { ...recognition, questions };
}

function readSelected(raw: unknown, { questions }: KnowledgeScreenshotRecognition) {
  const selected = readQuestion(raw);
  const recognized = questions.find(({ id }) => id === selected.id);
  demand(recognized?.text === selected.text && recognized.type === selected.type, INVALID);
  return selected;
}

function readNull(raw: unknown): null {
  demand(raw === null, INVALID);
  return null;
}

export function parseKnowledgeScreenshotStatus(
  value: unknown,
  interviewId: string,
  operationId: string,
): KnowledgeScreenshotStatus {
  const raw = knowledgeObject(value);
  const head = readReply(Head, raw, INVALID);
  demand(head.interviewId === interviewId && head.operationId === operationId, INVALID);
  demand(head.answerOperationId !== operationId, INVALID);

  const isRecognized = head.state === 'AWAITING_SELECTION' || head.state === 'READY';
  const recognition = isRecognized ? readRecognition(raw.recognition) : readNull(raw.recognition);
  const selectedQuestion =
    recognition && head.state === 'READY'
      ? readSelected(raw.selectedQuestion, recognition)
      : readNull(raw.selectedQuestion);
  const answer =
    raw.answer === null ? null : parseKnowledgeStatus(raw.answer, head.answerOperationId);
  demand(!answer || answersSelection(answer, selectedQuestion), INVALID);
  return { ...head, recognition, selectedQuestion, answer };
}

export function parseKnowledgeScreenshotResolution(
  value: unknown,
  interviewId: string,
  operationId: string,
): KnowledgeScreenshotResolution {
  const raw = knowledgeObject(value);
  if (!('unacceptedCancellation' in raw)) {
    return parseKnowledgeScreenshotStatus(raw, interviewId, operationId);
  }
  const closing = readReply(Closing, raw, INVALID);
  demand(closing.interviewId === interviewId && closing.operationId === operationId, INVALID);
  const unacceptedCancellation = readUnacceptedCancellation(
    raw.unacceptedCancellation,
    operationId,
    interviewId,
    'SCREENSHOT_UPLOAD',
  );
  return { ...closing, unacceptedCancellation };
}
