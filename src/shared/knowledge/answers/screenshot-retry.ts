/*
 * Turns events about a screenshot answer being generated again into data for the interface.
 * readScreenshotRetryUpdate gives a row of progress for any phase, while
 * knowledgeScreenshotRetryPatch gives new fields for a round once the operation has completed.
 * Both take an untyped event, return null when it belongs to another interview, and throw when its
 * contents do not hold together. Neither keeps state: the patch carries the event's revision,
 * which the next call compares through the round.
 */
import * as v from 'valibot';
import type { QaRound } from '#shared/interview/qa-round';
import { demand, positiveInteger, readReply } from '#shared/knowledge/checks';
import { isPhase, type KnowledgeOperationSnapshot, type KnowledgePhase } from './snapshot';
import {
  isTerminal,
  type KnowledgeScreenshotRetryStatus,
  parseKnowledgeScreenshotRetryStatus,
  readUnacceptedCancellation,
} from './status';
import { Identifier, knowledgeObject } from './strict';

const EVENT_INVALID = 'KNOWLEDGE_RETRY_EVENT_INVALID';

const Ids = v.object({ operationId: Identifier, generationId: v.optional(Identifier) });

/** The progress of a screenshot answer that is being generated again. */
export interface KnowledgeScreenshotRetryUpdate {
  interviewId: string;
  revision: number;
  snapshot: KnowledgeOperationSnapshot<KnowledgeScreenshotRetryStatus>;
}

export interface KnowledgeScreenshotRetryRow {
  operationId: string;
  revision: number;
  phase: KnowledgePhase;
  failureCode: string | null;
}

/** Gives null for an event of another interview, and fails for one that contradicts itself. */
export function readScreenshotRetryUpdate(
  event: unknown,
  interviewId: string,
): KnowledgeScreenshotRetryRow | null {
  const update = knowledgeObject(event);
  // Tested before the rest, so a malformed event of another interview is dropped and does not
  // throw.
  if (update.interviewId !== interviewId) return null;
  const snapshot = knowledgeObject(update.snapshot);
  const { operationId, generationId } = readReply(Ids, snapshot, EVENT_INVALID);
  const revision = readReply(positiveInteger, update.revision, EVENT_INVALID);
  const { phase, unacceptedCancellation: proof } = snapshot;
  demand(isPhase(phase), EVENT_INVALID);

  const status =
    snapshot.status === null
      ? null
      : parseKnowledgeScreenshotRetryStatus(snapshot.status, operationId, generationId);
  // An operation closed before it was accepted has neither status nor generation, so the proof has
  // to vouch for it. Otherwise a terminal phase needs a status in the same state: COMPLETED with a
  // null status fails, STREAMING with one passes.
  if (phase === 'CANCELED' && !status && !generationId && proof !== undefined) {
    readUnacceptedCancellation(proof, operationId, interviewId, 'SCREENSHOT_RETRY');
  } else {
    demand(!isTerminal(phase) || status?.state === phase, EVENT_INVALID);
  }
  return { operationId, revision, phase, failureCode: status?.failureCode ?? null };
}

/** The new answer for a round, when the event completes a regeneration of just what it shows. */
export function knowledgeScreenshotRetryPatch(round: QaRound, event: unknown, interviewId: string) {
  const update = knowledgeObject(event);
  if (update.interviewId !== interviewId) return null;
  const revision = readReply(positiveInteger, update.revision, EVENT_INVALID);
  // Repeated and late events change nothing: with 3 on the round, revisions 2 and 3 give null and
  // 4 goes on. A round without a number counts as 0.
  if ((round.retryEventRevision ?? 0) >= revision) return null;
  const snapshot = knowledgeObject(update.snapshot);
  if (snapshot.phase !== 'COMPLETED') return null;

  const { operationId, generationId } = readReply(Ids, snapshot, EVENT_INVALID);
  const status = parseKnowledgeScreenshotRetryStatus(snapshot.status, operationId, generationId);
  const { qa } = status;
  // The round must still show the very revision that was replaced, under the same question. If the
  // status's own state is not COMPLETED, its qa is null and no patch results.
  const isShown =
    qa !== null &&
    round.sourceType === 'screenshot' &&
    round.qaId === status.qaId &&
    round.answerRevisionId === status.previousRevisionId &&
    round.roundNum === qa.roundNumber &&
    round.question === qa.questionText;
  if (!isShown) return null;
  return {
    answer: qa.aiAnswer,
    answerRevisionId: qa.answerRevisionId,
    generationId: status.generationId,
    retryOperationId: operationId,
    retryEventRevision: revision,
    knowledgeManaged: true,
    isAnswering: false,
    saved: true,
    errored: false,
  } satisfies Partial<QaRound>;
}
