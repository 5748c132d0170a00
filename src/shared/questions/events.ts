import type { AnswerFailureReason } from '#shared/interview/answer-failure';

/** Where the question of a round came from. */
export const SOURCE_TYPES = ['voice', 'manual', 'screenshot'] as const;
export type SourceType = (typeof SOURCE_TYPES)[number];

/** A question that is a text from its beginning: heard or typed. */
export type AskedSource = Exclude<SourceType, 'screenshot'>;

/** Opens the row of a round. */
export interface QuestionEvent {
  text: string;
  roundNum: number;
  sourceType: AskedSource;
  /** The server could not say in time whether this is a question; it is shown rather than lost. */
  uncertain?: true;
}

/** The wording of a round's question changed. */
export interface QuestionUpdate {
  roundNum: number;
  text: string;
}

export type QuestionState =
  | { roundNum: number; state: 'followed-up' }
  | { roundNum: number; state: 'regenerated'; text: string };

export interface AnswerChunkEvent {
  roundNum: number;
  chunk: string;
  isEnd: boolean;
  /** From the request to its end; only when the server itself ended the answer. */
  latencyMs?: number;
}

export interface AnswerErrorEvent {
  roundNum: number;
  /** Shown in place of the answer. */
  message: string;
  reason: AnswerFailureReason;
}

export interface AnswerSkippedEvent {
  roundNum: number;
  kind: 'incomplete' | 'duplicate';
  message: string;
}

export const EXPANSION_ACTIONS = [
  'deep-dive',
  'example',
  'project',
  'follow-up',
  'compare',
] as const;
export type ExpansionAction = (typeof EXPANSION_ACTIONS)[number];

export function isExpansionAction(value: unknown): value is ExpansionAction {
  return EXPANSION_ACTIONS.some((action) => action === value);
}

/** Asks for more about a phrase that was selected in an answer. */
export interface ExpandConceptRequest {
  /** The card that shows the result. */
  expansionId: string;
  roundNum: number;
  /** The saved answer that holds the phrase, in an interview with knowledge. */
  parentQaId?: string | undefined;
  parentAnswerRevisionId?: string | undefined;
  conceptText: string;
  /** An `ExpansionAction`; what becomes of another word depends on the kind of interview. */
  actionType: string;
  questionContext?: string | undefined;
  answerContext?: string | undefined;
  answerDepth?: string | undefined;
}

export interface ExpandChunkEvent {
  expansionId: string;
  chunk: string;
  isEnd: boolean;
  errored?: true;
  /** The chunk takes the place of all that the card shows. */
  replace?: true;
}
