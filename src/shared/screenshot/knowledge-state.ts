import * as v from 'valibot';
import type { QaRound } from '#shared/interview/qa-round';
import {
  isTerminal,
  type KnowledgeStatus,
  MAX_ANSWER_CHARS,
  parseKnowledgeStatus,
  type UnacceptedCancellation,
} from '#shared/knowledge/answers/status';
import { Identifier, knowledgeObject } from '#shared/knowledge/answers/strict';
import { demand, positiveInteger, readReply } from '#shared/knowledge/checks';
import {
  answersSelection,
  isScreenshotCancellation,
  type KnowledgeScreenshotStatus,
  parseKnowledgeScreenshotResolution,
} from './knowledge-protocol';

const EVENT_INVALID = 'KNOWLEDGE_SCREENSHOT_EVENT_INVALID';
const IDENTITY_CONFLICT = 'KNOWLEDGE_SCREENSHOT_IDENTITY_CONFLICT';
const ANSWER_CONFLICT = 'KNOWLEDGE_SCREENSHOT_ANSWER_CONFLICT';

const UpdateHead = v.object({ operationId: Identifier, revision: positiveInteger });

export type KnowledgeScreenshotPhase =
  | Exclude<KnowledgeScreenshotStatus['state'], 'PREPARING' | 'AWAITING_SELECTION'>
  | 'SELECTING'
  | 'ANSWERING'
  | 'RECOVERABLE'
  | 'COMPLETED';

/** What the floating window shows of one screenshot operation. */
export interface KnowledgeScreenshotViewState {
  interviewId: string;
  operationId: string;
  revision: number;
  phase: KnowledgeScreenshotPhase;
  screenshot: KnowledgeScreenshotStatus | null;
  answer: KnowledgeStatus | null;
  provisionalText: string;
  unacceptedCancellation?: UnacceptedCancellation;
}

type ViewState = KnowledgeScreenshotViewState;

/** An operation of which nothing has been heard yet. */
export function newScreenshotViewState(interviewId: string, operationId: string): ViewState {
  return {
    interviewId,
    operationId,
    revision: 0,
    phase: 'RECOGNIZING',
    screenshot: null,
    answer: null,
    provisionalText: '',
  };
}

/** Fails for an update that can't be true. A completed answer is never taken back. */
export function applyKnowledgeScreenshotUpdate(
  previous: ViewState | undefined,
  event: unknown,
  interviewId: string,
): ViewState | undefined {
  const update = knowledgeObject(event);
  if (update.interviewId !== interviewId) return previous;
  const { operationId, revision } = readReply(UpdateHead, update, EVENT_INVALID);
  const before = previous ?? newScreenshotViewState(interviewId, operationId);
  demand(
    before.interviewId === interviewId && before.operationId === operationId,
    IDENTITY_CONFLICT,
  );
  if (revision <= before.revision) return previous;

  const state = { ...before, revision };
  const isCompleted = state.answer?.state === 'COMPLETED';
  if (state.unacceptedCancellation) return state;
  if (update.phase === 'DELTA') return isCompleted ? state : withPiece(state, update.text);
  if (update.phase === 'RECOVERABLE') {
    const provisionalText = update.blocked === true ? '' : state.provisionalText;
    return isCompleted ? state : { ...state, phase: 'RECOVERABLE', provisionalText };
  }
  demand(update.phase === 'STATE', EVENT_INVALID);
  return withResult(state, knowledgeObject(update.result));
}

function withPiece(state: ViewState, text: unknown): ViewState {
  demand(state.screenshot && typeof text === 'string' && text, EVENT_INVALID);
  const provisionalText = state.provisionalText + text;
  demand(provisionalText.length <= MAX_ANSWER_CHARS, EVENT_INVALID);
  return { ...state, phase: 'ANSWERING', provisionalText };
}

function withResult(state: ViewState, raw: Record<string, unknown>): ViewState {
  const held = state.screenshot;
  if (!('unacceptedCancellation' in raw || 'answerOperationId' in raw)) {
    demand(held, 'KNOWLEDGE_SCREENSHOT_RECOVERY_REQUIRED');
    const answer = parseKnowledgeStatus(raw, held.answerOperationId, state.answer?.generationId);
    demand(answersSelection(answer, held.selectedQuestion), ANSWER_CONFLICT);
    return withStatus(state, held, answer);
  }
  const result = parseKnowledgeScreenshotResolution(raw, state.interviewId, state.operationId);
  if (isScreenshotCancellation(result)) {
    demand(!held && !state.answer, IDENTITY_CONFLICT);
    const { unacceptedCancellation } = result;
    return { ...state, phase: 'CANCELED', unacceptedCancellation, provisionalText: '' };
  }
  const isSame = held?.id === result.id && held.answerOperationId === result.answerOperationId;
  demand(!held || isSame, IDENTITY_CONFLICT);
  return withStatus(state, result, result.answer);
}

function withStatus(
  state: ViewState,
  screenshot: KnowledgeScreenshotStatus,
  answer: KnowledgeStatus | null,
): ViewState {
  const saved = state.answer?.qa;
  demand(!saved || answer?.qa?.id === saved.id, ANSWER_CONFLICT);
  const provisionalText = answer && answer.state !== 'COMPLETED' ? state.provisionalText : '';
  return { ...state, screenshot, answer, provisionalText, phase: phaseOf(screenshot, answer) };
}

function phaseOf(
  { state }: KnowledgeScreenshotStatus,
  answer: KnowledgeStatus | null,
): KnowledgeScreenshotPhase {
  if (answer && isTerminal(answer.state)) return answer.state;
  if (answer) return answer.leaseExpired ? 'RECOVERABLE' : 'ANSWERING';
  if (state === 'AWAITING_SELECTION') return 'SELECTING';
  return state === 'PREPARING' ? 'RECOGNIZING' : state;
}

/** The row of a completed answer, under the server's round number. */
export function knowledgeScreenshotAnswerPatch({ answer, revision, operationId }: ViewState) {
  if (!answer?.qa) return undefined;
  const { qa } = answer;
  return {
    qaId: qa.id,
    answerRevisionId: qa.answerRevisionId,
    saved: true,
    errored: false,
    knowledgeRevision: revision,
    screenshotRequestId: operationId,
    operationId: answer.operationId,
    generationId: answer.generationId,
    roundNum: qa.roundNumber,
    question: qa.questionText,
    answer: qa.aiAnswer,
    sourceType: 'screenshot',
    knowledgeManaged: true,
    isAnswering: false,
  } satisfies Partial<QaRound>;
}
