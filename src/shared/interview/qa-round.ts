import type { AnswerFailureReason } from '#shared/interview/answer-failure';
import type { ChoiceFlag } from '#shared/interview/choice-answer';
import type { SourceType } from '#shared/questions/events';

/** Fields that a round may lack, and that a patch clears by naming them without a value. */
type Clearable<Fields> = { [Name in keyof Fields]?: Fields[Name] | undefined };

/** One question of a live interview with its answer. */
export interface QaRound
  extends Clearable<Progress & Regeneration & ScreenshotFields & KnowledgeFields> {
  /** Negative for a plain screenshot, which the core doesn't count. People see display numbers. */
  roundNum: number;
  question: string;
  /** Markdown; the text of the failure when `errored`. */
  answer: string;
  isAnswering: boolean;
  isMarked: boolean;
  sourceType: SourceType;
}

interface Progress {
  /** What the answer on screen was given to, where the question has been changed since. */
  answeredQuestion: string;
  /** A person wants this answer, so the round never leaves the list by itself. */
  askedByHand: true;
  /** The question as the core last heard it: no knowledge patch replaces it. */
  voiceQuestion: string;
  /** The question is in the user's words, until the interviewer goes on with it. */
  correctedByHand: true;
  /** The server couldn't say whether this was a question. */
  uncertain: true;
  followedUp: boolean;
  saved: boolean;
  errored: boolean;
  /** As far as an answer came that broke off. It goes once its round has a whole one. */
  partialAnswer: string;
  failureReason: AnswerFailureReason;
  aiLatencyMs: number;
}

interface Regeneration {
  /** The core began a new answer, because the interviewer added to the question. */
  regenerated: boolean;
  /** Nothing of that new answer is shown yet. */
  awaitingRegen: boolean;
  /** The new answer so far, while the old one stays readable. */
  pendingRegenAnswer: string;
  regenerationFailed: boolean;
  /**
   * What comes back if the regeneration that the user asked for fails. With it comes the server's record
   * of a knowledge answer: the patches of the new one clear it in the round. The answer of a stored
   * screenshot stays that, though its corrected question is a typed one.
   */
  beforeRegen: Pick<
    QaRound,
    | 'answer'
    | 'answeredQuestion'
    | 'partialAnswer'
    | 'qaId'
    | 'answerRevisionId'
    | 'operationId'
    | 'generationId'
    | 'saved'
  > &
    Partial<Pick<QaRound, 'sourceType'>>;
}

interface ScreenshotFields {
  thumbnailDataUrl: string;
  screenshotRequestId: string;
  questionType: string;
  choice: ChoiceFlag;
  /** It failed before a question was recognised. */
  screenshotFailure: 'permission' | 'capture' | 'recognize';
  screenshotFailureDetail: string;
}

interface KnowledgeFields {
  /** The server keeps this answer itself, revision by revision. */
  knowledgeManaged: true;
  knowledgeRevision: number;
  operationId: string;
  generationId: string;
  qaId: string;
  answerRevisionId: string;
  retryOperationId: string;
  retryEventRevision: number;
}

/** Whether there is anything to see: blanks and signs without a width are no answer. */
export function isReadable(text: string): boolean {
  return /[^\s\p{Cc}\p{Default_Ignorable_Code_Point}]/u.test(text);
}

/** The answer that there is to read: one that broke off stays until its successor has come further. */
export function readableAnswer({
  answer,
  errored,
  partialAnswer = '',
}: Pick<QaRound, 'answer' | 'errored' | 'partialAnswer'>): string {
  const text = errored || partialAnswer.length > answer.length ? partialAnswer : answer;
  return isReadable(text) ? text : '';
}

/** What people see in the place of round numbers: 1, 2, 3 … in the order of first appearance. */
export function questionNumbers(roundNums: Iterable<number>): Map<number, number> {
  return new Map([...new Set(roundNums)].map((roundNum, index) => [roundNum, index + 1]));
}

export const questionTag = (displayNumber: number): string => `Q${displayNumber}`;

export const roundLabel = (displayNumber: number): string => `第 ${displayNumber} 题`;

/** Of a plain screenshot, only the id of its record says that the server has the answer. */
export function savedQuestionCount(rounds: readonly QaRound[]): number {
  return rounds.filter(({ saved, qaId }) => saved || qaId).length;
}

export function voiceQuestionCount(rounds: readonly QaRound[]): number {
  return rounds.filter((round) => round.sourceType === 'voice').length;
}
