import * as v from 'valibot';
import { ifValid } from '#shared/base/schemas';
import type { AnswerFailureReason } from '#shared/interview/answer-failure';
import { isReadable, type QaRound, readableAnswer } from '#shared/interview/qa-round';
import { t } from '#shared/text/i18n';

/**
 * What the core's events make of one round. One rule runs through all of it: a regeneration never
 * takes away an answer that somebody is reading, unless a new one is there to replace it.
 */

const RoundNum = v.pipe(v.number(), v.safeInteger());

const QuestionUpdateSchema = v.object({ roundNum: RoundNum, text: v.string() });

const QuestionStateSchema = v.variant('state', [
  v.object({ roundNum: RoundNum, state: v.literal('followed-up') }),
  v.object({
    roundNum: RoundNum,
    state: v.literal('regenerated'),
    text: ifValid(v.string()),
  }),
]);

export type RoundState = v.InferOutput<typeof QuestionStateSchema>;

const NO_REGENERATION = {
  awaitingRegen: false,
  regenerated: false,
  pendingRegenAnswer: undefined,
  regenerationFailed: false,
} satisfies Partial<QaRound>;

export function parseQuestionUpdate(value: unknown) {
  const read = v.safeParse(QuestionUpdateSchema, value);
  return read.success ? read.output : undefined;
}

export function parseQuestionState(value: unknown): RoundState | undefined {
  const read = v.safeParse(QuestionStateSchema, value);
  return read.success ? read.output : undefined;
}

/** What recognition says anew of words that the user has corrected comes too late. */
export function withQuestionUpdate(round: QaRound, text: string): QaRound {
  const question = text.trim();
  const isWanted = question && !round.correctedByHand;
  return isWanted ? { ...round, question, voiceQuestion: question } : round;
}

export function withQuestionState(round: QaRound, event: RoundState): QaRound {
  if (event.state === 'followed-up') return { ...round, followedUp: true };
  const { question, answeredQuestion = question, beforeRegen } = round;
  return {
    ...withQuestionUpdate({ ...round, correctedByHand: undefined }, event.text ?? ''),
    ...NO_REGENERATION,
    answeredQuestion,
    beforeRegen: beforeRegen && {
      ...beforeRegen,
      answeredQuestion: beforeRegen.answeredQuestion ?? question,
    },
    // What comes after nothing, or after a failure, is a first answer and no new one.
    regenerated: Boolean(readableAnswer(round) || beforeRegen),
    awaitingRegen: true,
  };
}

/** An answer that ends without the server's word for it may lack its end. */
export function withAnswerChunk(
  round: QaRound,
  chunk: string,
  isEnd: boolean,
  isWhole = isEnd,
): QaRound {
  const next = withPiece(round, chunk, isEnd);
  if (next === round || !isEnd) return next;
  if (!hasCompleteAnswer(next))
    return withAnswerError(round, t('system.answer.aiUnavailable'), 'server');
  if (next.regenerationFailed) return next;
  if (!isWhole) return { ...next, partialAnswer: next.answer };
  return { ...next, partialAnswer: undefined, beforeRegen: undefined };
}

function withPiece(round: QaRound, chunk: string, isEnd: boolean): QaRound {
  if (round.awaitingRegen && hasCompleteAnswer(round)) {
    const collected = (round.pendingRegenAnswer ?? '') + chunk;
    if (!isEnd) return { ...round, pendingRegenAnswer: collected };
    if (!isReadable(collected)) return abandonRegeneration(round);
    const { regenerated } = round;
    return { ...withNewAnswer(round, collected), ...NO_REGENERATION, regenerated };
  }
  if (round.awaitingRegen) {
    if (!isReadable(chunk))
      return isEnd ? (withAnswerBefore(round) ?? withAnswerStopped(round)) : round;
    const begun = withNewAnswer(round, chunk);
    return { ...begun, isAnswering: !isEnd, awaitingRegen: false, errored: false };
  }
  if (isEnd && !round.isAnswering) return round;
  return { ...round, answer: round.answer + chunk, isAnswering: !isEnd };
}

/** What was written before the failure can still be read, unless its content is the reason. */
export function withAnswerError(
  round: QaRound,
  message: string,
  failureReason: AnswerFailureReason = 'network',
): QaRound {
  const partialAnswer = failureReason === 'blocked' ? undefined : readableAnswer(round);
  const failed = { answer: message, partialAnswer, isAnswering: false, errored: true };
  return withAnswerBefore(round) ?? { ...round, ...NO_REGENERATION, ...failed, failureReason };
}

/** Nothing when the round has nothing to go back to. */
export function withAnswerSkipped(round: QaRound): QaRound | undefined {
  const hasText = round.awaitingRegen && isReadable(round.answer);
  return withAnswerBefore(round) ?? (hasText ? withAnswerStopped(round) : undefined);
}

/**
 * The user asked for a new answer, perhaps to a corrected question: a whole old one goes at once. It may
 * still come back when they ask once more before the new one is whole.
 */
export function withManualRegenerate(round: QaRound, question?: string): QaRound {
  const { qaId, answerRevisionId, operationId, generationId, saved, sourceType } = round;
  const record = { qaId, answerRevisionId, operationId, generationId, saved, sourceType };
  const { answer, partialAnswer, answeredQuestion, beforeRegen } = round;
  const isComplete = hasCompleteAnswer(round);
  const isRecorded = qaId || round.knowledgeManaged;
  const shown = { answer, partialAnswer, answeredQuestion, ...(isRecorded && record) };
  // A whole old answer is worth more than a new one that came without its end.
  const isOldWhole = beforeRegen && beforeRegen.partialAnswer === undefined;
  const isOldBetter = !isComplete || (partialAnswer !== undefined && isOldWhole);
  const before = isOldBetter ? beforeRegen : shown;
  return {
    ...round,
    ...NO_REGENERATION,
    beforeRegen: before && {
      ...before,
      answeredQuestion: before.answeredQuestion ?? (question && round.question),
    },
    partialAnswer: isComplete ? partialAnswer : readableAnswer(round),
    ...(question !== undefined && {
      question,
      voiceQuestion: undefined,
      correctedByHand: true,
      partialAnswer: undefined,
    }),
    answer: '',
    answeredQuestion: undefined,
    askedByHand: true,
    isAnswering: true,
    errored: false,
  };
}

/** A new answer that the user asked for will never be finished: the old one comes back. */
export function withRegenerationDropped(round: QaRound): QaRound {
  const isUnfinished = round.isAnswering && round.beforeRegen;
  return isUnfinished ? abandonRegeneration(withOldAnswer(round)) : round;
}

export function withKnowledgePatch(
  round: QaRound,
  patch: Partial<QaRound>,
  phase: string,
): QaRound {
  const { knowledgeRevision = round.knowledgeRevision } = patch;
  const noted = { ...round, knowledgeRevision };
  const patched = { ...round, ...patch };
  patched.question = round.voiceQuestion ?? patched.question;
  const hasFailed = !patch.isAnswering && patch.errored;
  patched.partialAnswer = hasFailed
    ? readableAnswer(round) || patch.partialAnswer
    : round.partialAnswer;
  if (patch.saved || patch.failureReason === 'blocked') patched.partialAnswer = undefined;

  if (!round.awaitingRegen) {
    if (hasFailed && round.beforeRegen) return abandonRegeneration(withOldAnswer(noted));
    if (patch.saved) return { ...patched, beforeRegen: undefined, regenerationFailed: false };
    // The operation that failed may be looked into again: only its answer replaces the old one.
    return round.regenerationFailed && hasCompleteAnswer(round) ? noted : patched;
  }

  const isBlank = !isReadable(patch.answer ?? '');
  const isBeingRead = hasCompleteAnswer(round);
  // The cancelled operation is the one that the regeneration replaces.
  if (phase === 'CANCELED' || (patch.isAnswering && (isBeingRead || isBlank))) return noted;
  if (isBeingRead && (hasFailed || isBlank)) return abandonRegeneration(noted);
  return { ...patched, ...NO_REGENERATION, regenerated: round.regenerated };
}

export function showRegeneratedNotice(round: QaRound): boolean {
  return Boolean(round.regenerated && !round.awaitingRegen && !round.errored);
}

function hasCompleteAnswer(round: QaRound): boolean {
  return isReadable(round.answer) && !round.isAnswering && !round.errored;
}

function withNewAnswer(round: QaRound, answer: string): QaRound {
  return { ...round, answer, answeredQuestion: undefined };
}

/** A new answer doesn't come: the one before it stays, or comes back. */
function withAnswerBefore(round: QaRound): QaRound | undefined {
  if (round.awaitingRegen && hasCompleteAnswer(round)) return abandonRegeneration(round);
  return round.beforeRegen ? abandonRegeneration(withOldAnswer(round)) : undefined;
}

function abandonRegeneration(round: QaRound): QaRound {
  return { ...round, ...NO_REGENERATION, regenerationFailed: true };
}

/** As far as it had come when the interviewer added to its question. */
function withAnswerStopped(round: QaRound): QaRound {
  return { ...abandonRegeneration(round), isAnswering: false };
}

function withOldAnswer(round: QaRound): QaRound {
  return {
    ...round,
    ...round.beforeRegen,
    beforeRegen: undefined,
    isAnswering: false,
    errored: false,
  };
}
