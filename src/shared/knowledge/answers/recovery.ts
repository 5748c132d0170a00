/*
 * Reads untyped recovery data into typed values and refuses what contradicts itself. The list of
 * recoverable operations is the pending list less those whose update shows a running phase, and
 * each matching update goes through the same snapshot reader that serves a single result. That
 * reader hands screenshots to their own protocol and picks a codec by kind for the rest. It then
 * demands that phase, status, generation and cancellation proof tell one story.
 */
import * as v from 'valibot';
import { isCanonicalUuid } from '#shared/base/uuid';
import { demand } from '#shared/knowledge/checks';
import {
  isScreenshotCancellation,
  type KnowledgeScreenshotResolution,
  type KnowledgeScreenshotStatus,
  parseKnowledgeScreenshotResolution,
  screenshotPhase,
} from '#shared/screenshot/knowledge-protocol';
import { isWellFormedToken } from '#shared/session/token-shape';
import { CODECS } from './clients';
import { isPendingList, MAX_PENDING_OPERATIONS } from './journal';
import {
  isPhase,
  isRunning,
  type KnowledgeOperationSnapshot,
  type KnowledgeSessionState,
} from './snapshot';
import {
  isTerminal,
  type KnowledgeExpansionStatus,
  type KnowledgeScreenshotRetryStatus,
  type KnowledgeStatus,
  readUnacceptedCancellation,
} from './status';
import { Identifier, knowledgeObject } from './strict';

const RECOVERY_INVALID = 'KNOWLEDGE_RECOVERY_INVALID';

/**
 * Feeds both the type and the request check below, so the two can't drift apart. Apart from
 * 'screenshot', a kind has to be a key of CODECS as well, because the snapshot reader looks its
 * codec up by it.
 */
export const RECOVERY_KINDS = ['answer', 'expansion', 'screenshot', 'screenshotRetry'] as const;
export type KnowledgeRecoveryKind = (typeof RECOVERY_KINDS)[number];

const Stored = {
  token: v.custom<string>(isWellFormedToken),
  interviewId: Identifier,
  kind: v.picklist(RECOVERY_KINDS),
};

/**
 * Strict objects refuse unknown members, so `operationId` is required with 'recover' and 'cancel'
 * and not allowed with 'state'.
 */
export const HistoryRequest = v.variant('action', [
  v.strictObject({ ...Stored, action: v.literal('state') }),
  v.strictObject({ ...Stored, action: v.picklist(['recover', 'cancel']), operationId: Identifier }),
]);

/** Lists the pending operations of a stored interview, or settles one of them. */
export type KnowledgeHistoryRequest = v.InferOutput<typeof HistoryRequest>;

export type AnyKnowledgeStatus =
  KnowledgeStatus | KnowledgeExpansionStatus | KnowledgeScreenshotRetryStatus;

export type KnowledgeHistoryReply =
  | KnowledgeSessionState<never>
  | KnowledgeOperationSnapshot<AnyKnowledgeStatus>
  | KnowledgeScreenshotResolution;

/** Holds only what the server has confirmed: never provisional text. */
export interface RecoverySnapshot extends KnowledgeOperationSnapshot<AnyKnowledgeStatus> {
  /**
   * Set only for the kind 'screenshot', where `status` holds just the answer part of this result.
   */
  screenshot?: KnowledgeScreenshotStatus;
}

export function readPendingOperations(value: unknown): string[] {
  const { pendingOperationIds } = knowledgeObject(value);
  demand(isPendingList(pendingOperationIds), RECOVERY_INVALID);
  // A copy, so that a caller who changes the list leaves the value it was read from alone.
  return [...pendingOperationIds];
}

/** The pending operations that somebody may act on: those with no request under way. */
export function readRecoverablePendingOperations(
  value: unknown,
  kind: KnowledgeRecoveryKind,
  interviewId: string,
): string[] {
  const pending = readPendingOperations(value);
  // Only an absent list counts as empty. A null one gets past the default and is refused by the
  // next check.
  const { updates = [] } = knowledgeObject(value);
  demand(Array.isArray(updates) && updates.length <= MAX_PENDING_OPERATIONS, RECOVERY_INVALID);
  return pending.filter((operationId) => {
    // Updates of other interviews drop out before their snapshots are read. Taking two matches is
    // enough to notice a duplicate.
    const [snapshot, another] = updates
      .map(knowledgeObject)
      .filter((update) => update.interviewId === interviewId)
      .map((update) => knowledgeObject(update.snapshot))
      .filter((one) => one.operationId === operationId);
    demand(!another, RECOVERY_INVALID);
    // Without an update nothing is known to run, so the operation is offered. A snapshot that
    // contradicts itself throws and fails the whole list, not just its own id.
    return (
      !snapshot || !isRunning(readRecoverySnapshot(snapshot, kind, interviewId, operationId).phase)
    );
  });
}

export function readRecoverySnapshot(
  value: unknown,
  kind: KnowledgeRecoveryKind,
  interviewId: string,
  operationId: string,
): RecoverySnapshot {
  // A screenshot's result has a shape of its own and would fail the checks below, so it leaves
  // here.
  if (kind === 'screenshot') {
    return snapshotOfScreenshot(
      parseKnowledgeScreenshotResolution(value, interviewId, operationId),
    );
  }
  const raw = knowledgeObject(value);
  const { generationId, phase } = raw;
  demand(isCanonicalUuid(operationId) && isCanonicalUuid(interviewId), RECOVERY_INVALID);
  demand(raw.operationId === operationId && isPhase(phase), RECOVERY_INVALID);
  demand(generationId === undefined || isCanonicalUuid(generationId), RECOVERY_INVALID);

  const codec = CODECS[kind];
  // Passing the generation on lets the codec hold the status against it; it is undefined when the
  // snapshot names none.
  const status = raw.status === null ? null : codec.parse(raw.status, operationId, generationId);
  // Holds one way only: an ended status fixes the phase, so FAILED under RECOVERABLE is refused,
  // while a status that hasn't ended passes.
  demand(!isTerminal(status?.state) || status.state === phase, RECOVERY_INVALID);
  const snapshot = { operationId, phase, status, provisionalText: '' };
  if (raw.unacceptedCancellation === undefined) {
    // The other way round: without a proof, an ended phase needs a status with that very state, so
    // a bare CANCELED fails.
    demand(!isTerminal(phase) || status?.state === phase, RECOVERY_INVALID);
    return { ...snapshot, ...(generationId && { generationId }) };
  }
  const proof = readUnacceptedCancellation(
    raw.unacceptedCancellation,
    operationId,
    interviewId,
    codec.kind,
  );
  // The proof says that the operation was never accepted. A generation or a status would show that
  // it was, so neither may stand beside it.
  demand(phase === 'CANCELED' && !status && !generationId, RECOVERY_INVALID);
  return { ...snapshot, unacceptedCancellation: proof };
}

function snapshotOfScreenshot(result: KnowledgeScreenshotResolution): RecoverySnapshot {
  const { operationId } = result;
  const head = { operationId, phase: screenshotPhase(result), provisionalText: '' };
  return isScreenshotCancellation(result)
    ? { ...head, status: null, unacceptedCancellation: result.unacceptedCancellation }
    : { ...head, status: result.answer, screenshot: result };
}
