/*
 * Turns snapshots of a knowledge operation into flat patches for the row of a round or the card of
 * an expansion. Both patch functions take a result only from a COMPLETED snapshot and otherwise
 * let textWithoutResult choose between the text so far, a blocking message and a fixed notice.
 * Being busy and being errored exclude each other, since both derive from the same phase test. The
 * check of an expansion's parent stands apart and compares ids alone.
 */
import { isReadable } from '#shared/interview/qa-round';
import type { AskedSource } from '#shared/questions/events';
import type { KnowledgeExpansionInput } from './clients';
import { isRunning, type KnowledgeOperationSnapshot } from './snapshot';
import type { KnowledgeExpansionStatus, KnowledgeStatus } from './status';

interface SessionUpdate<Status> {
  interviewId: string;
  roundNum: number;
  /** Grows strictly within a session: an update that is not newer than the last one is dropped. */
  revision: number;
  snapshot: KnowledgeOperationSnapshot<Status>;
}

export interface KnowledgeAnswerUpdate extends SessionUpdate<KnowledgeStatus> {
  question: string;
  sourceType: AskedSource;
}

export interface KnowledgeExpansionUpdate extends SessionUpdate<KnowledgeExpansionStatus> {
  cardId: string;
  input: KnowledgeExpansionInput;
}

interface TextsWithoutResult {
  unconfirmed: string;
  canceled: string;
  failed: string;
}

const WITHOUT_ANSWER: TextsWithoutResult = {
  unconfirmed: '结果尚未确认，请点击重试读取原结果',
  canceled: '回答已取消',
  failed: '回答未完成，请重试',
};

const WITHOUT_EXPANSION: TextsWithoutResult = {
  unconfirmed: '结果尚未确认，请恢复原结果',
  canceled: '展开已取消',
  failed: '展开未完成',
};

/**
 * The order of the tests decides what is shown: text of a running operation comes before a
 * blocking message, and that message comes before the notices for the phase.
 */
function textWithoutResult(
  { phase, provisionalText, blockedMessage }: KnowledgeOperationSnapshot<unknown>,
  texts: TextsWithoutResult,
): string {
  if (isRunning(phase)) return provisionalText;
  if (blockedMessage) return blockedMessage;
  if (phase === 'RECOVERABLE') return texts.unconfirmed;
  // Whatever is left counts as failed. That includes COMPLETED when it came without a usable
  // result.
  return phase === 'CANCELED' ? texts.canceled : texts.failed;
}

/** The fields of the round's row. Those without a value are named too, so that they clear the row's. */
export function knowledgeAnswerPatch(update: KnowledgeAnswerUpdate) {
  const { snapshot } = update;
  // A qa in the status is ignored in any phase but COMPLETED.
  const saved = snapshot.phase === 'COMPLETED' ? snapshot.status?.qa : undefined;
  // An answer that isReadable rejects counts as none at all: its ids are left out of the patch,
  // `saved` is false and `errored` is true.
  const qa = saved && isReadable(saved.aiAnswer) ? saved : undefined;
  const isAnswering = isRunning(snapshot.phase);
  // This covers canceled and recoverable operations too. Only then does the provisional text go
  // into partialAnswer, where an empty string becomes undefined.
  const hasFailed = !isAnswering && !qa;
  return {
    knowledgeManaged: true as const,
    knowledgeRevision: update.revision,
    operationId: snapshot.operationId,
    generationId: snapshot.generationId,
    qaId: qa?.id,
    answerRevisionId: qa?.answerRevisionId,
    question: qa?.questionText ?? update.question,
    sourceType: update.sourceType,
    answer: qa?.aiAnswer ?? textWithoutResult(snapshot, WITHOUT_ANSWER),
    isAnswering,
    partialAnswer: hasFailed ? snapshot.provisionalText || undefined : undefined,
    saved: Boolean(qa),
    errored: hasFailed,
  };
}

/** The fields of the expansion's card, in the same way. */
export function knowledgeExpansionPatch({ revision, input, snapshot }: KnowledgeExpansionUpdate) {
  // The text of an expansion is taken as it is, without the isReadable test that answers go
  // through.
  const result = snapshot.phase === 'COMPLETED' ? snapshot.status?.expansion : undefined;
  const isGenerating = isRunning(snapshot.phase);
  return {
    knowledgeManaged: true as const,
    knowledgeRevision: revision,
    operationId: snapshot.operationId,
    parentQaId: input.parentQaId,
    parentAnswerRevisionId: input.parentAnswerRevisionId,
    resultId: result?.id,
    phase: snapshot.phase,
    content: result?.aiAnswer ?? textWithoutResult(snapshot, WITHOUT_EXPANSION),
    isGenerating,
    errored: !isGenerating && !result,
  };
}

/** Whether an expansion belongs to exactly this revision of a saved answer. */
export function matchesKnowledgeExpansionParent(
  parent: { id: string | undefined; answerRevisionId?: string | undefined } | undefined,
  input: { parentQaId?: string | undefined; parentAnswerRevisionId?: string | undefined },
): boolean {
  // Without the first test, a parent and an input that both lack an id would match, as undefined
  // equals undefined. The revisions may both be absent; then the ids decide alone.
  return (
    parent?.id !== undefined &&
    parent.id === input.parentQaId &&
    parent.answerRevisionId === input.parentAnswerRevisionId
  );
}
