/*
 * Defines and reads the server's status of an operation that generates an answer, an expansion or
 * a new answer to a screenshot. Each reader builds on readOperation, which checks the common
 * fields and the ids, and then adds the fields of its own kind. The screenshot reader goes through
 * the text reader, so the rules of that one bind it too. A shared rule ties the result to the
 * state: completed with one, anything else with null.
 */
import * as v from 'valibot';
import { demand, filledText, positiveInteger, readReply } from '#shared/knowledge/checks';
import { EXPANSION_ACTIONS, SOURCE_TYPES } from '#shared/questions/events';
import { Identifier, isDate, knowledgeObject, Timestamp, textUpTo } from './strict';

export const MAX_QUESTION_CHARS = 2000;
export const MAX_ANSWER_CHARS = 20_000;
export const MAX_CONCEPT_CHARS = 200;

const TERMINAL_STATES = ['COMPLETED', 'FAILED', 'CANCELED'] as const;
type TerminalState = (typeof TERMINAL_STATES)[number];

/** For the state of an operation on the server, and for its phase here. */
export const isTerminal = (state: unknown): state is TerminalState =>
  TERMINAL_STATES.some((terminal) => terminal === state);

/**
 * With exactOptional the revision id may be missing, but a key that is present must hold an
 * identifier.
 */
export const SavedQA = v.object({
  id: Identifier,
  answerRevisionId: v.exactOptional(Identifier),
  roundNumber: positiveInteger,
  questionText: textUpTo(MAX_QUESTION_CHARS),
  aiAnswer: filledText(MAX_ANSWER_CHARS),
  sourceType: v.picklist(SOURCE_TYPES),
  createdAt: Timestamp,
});

const Operation = v.object({
  protocolVersion: v.literal(1),
  operationId: v.string(),
  generationId: Identifier,
  state: v.picklist(['PREPARING', 'DISPATCHED', ...TERMINAL_STATES]),
  failureCode: v.nullable(textUpTo(40)),
  leaseExpired: v.boolean(),
  expiresAt: Timestamp,
  finishedAt: v.nullable(Timestamp),
});

const Expansion = v.object({
  kind: v.literal('EXPANSION'),
  parentQaId: Identifier,
  parentAnswerRevisionId: v.exactOptional(v.nullable(Identifier)),
  conceptText: filledText(MAX_CONCEPT_CHARS),
  action: v.picklist(EXPANSION_ACTIONS),
  expansion: v.nullable(
    v.object({ id: Identifier, aiAnswer: filledText(MAX_ANSWER_CHARS), createdAt: Timestamp }),
  ),
});

const Retry = v.object({
  qaId: Identifier,
  previousRevisionId: Identifier,
  revisionId: v.nullable(Identifier),
});

export type KnowledgeQA = v.InferOutput<typeof SavedQA>;
export type OperationStatus = v.InferOutput<typeof Operation>;
export type KnowledgeStatus = OperationStatus & { qa: KnowledgeQA | null };
export type KnowledgeExpansionStatus = OperationStatus & v.InferOutput<typeof Expansion>;
export type KnowledgeScreenshotRetryStatus = KnowledgeStatus & v.InferOutput<typeof Retry>;

/** Reads the status of one operation and, once that is known, of one generation. */
export type StatusReader<Status> = (
  value: unknown,
  operationId: string,
  generationId?: string,
) => Status;

export type OperationKind = 'TEXT' | 'EXPANSION' | 'SCREENSHOT_RETRY' | 'SCREENSHOT_UPLOAD';

/** The server's word that it closed an operation before accepting it: no answer will ever exist. */
export interface UnacceptedCancellation {
  protocolVersion: 1;
  operationId: string;
  interviewId: string;
  kind: OperationKind;
  closedAt: string;
}

/**
 * The operation id must match in every case, the generation id only when the caller passes one.
 */
const readOperation: StatusReader<OperationStatus> = (value, operationId, generationId) => {
  const status = readReply(Operation, value);
  demand(status.operationId === operationId);
  demand(!generationId || status.generationId === generationId);
  // A terminal state needs a finishing time, but the reverse is not demanded: DISPATCHED with a
  // time passes.
  demand(status.finishedAt !== null || !isTerminal(status.state));
  return status;
};

/** A completed operation has a result, and no other has one. */
function demandResultOf(status: OperationStatus, result: unknown): void {
  // Compares with null alone, so a missing result counts as present. FAILED without the key fails
  // here; COMPLETED without it passes and is left to the schema to refuse.
  demand((status.state === 'COMPLETED') === (result !== null));
}

export const parseKnowledgeStatus: StatusReader<KnowledgeStatus> = (value, ...ids) => {
  const raw = knowledgeObject(value);
  const status = readOperation(raw, ...ids);
  // A missing kind is read as TEXT, while any trace of an expansion is refused.
  demand((raw.kind === undefined || raw.kind === 'TEXT') && !('expansion' in raw));
  demandResultOf(status, raw.qa);
  return { ...status, qa: readReply(v.nullable(SavedQA), raw.qa) };
};

export const parseKnowledgeExpansionStatus: StatusReader<KnowledgeExpansionStatus> = (
  value,
  ...ids
) => {
  // The counterpart of the text reader's test: a status with a qa key, even a null one, is no
  // expansion.
  demand(!('qa' in knowledgeObject(value)));
  const status = { ...readOperation(value, ...ids), ...readReply(Expansion, value) };
  demandResultOf(status, status.expansion);
  return status;
};

export const parseKnowledgeScreenshotRetryStatus: StatusReader<KnowledgeScreenshotRetryStatus> = (
  value,
  ...ids
) => {
  const status = { ...parseKnowledgeStatus(value, ...ids), ...readReply(Retry, value) };
  const { qa, revisionId } = status;
  // The text reader has tied qa to COMPLETED already. Tying the revision id to it as well means
  // that the two are both null or both set.
  demandResultOf(status, revisionId);
  if (qa) {
    demand(qa.id === status.qaId && qa.sourceType === 'screenshot');
    // The id that is optional in a saved answer is required here, and has to be new: a completed
    // retry that names the previous revision fails.
    demand(qa.answerRevisionId === revisionId && revisionId !== status.previousRevisionId);
  }
  return status;
};

export function readUnacceptedCancellation(
  value: unknown,
  operationId: string,
  interviewId: string,
  kind: OperationKind,
): UnacceptedCancellation {
  // Built on each call, since the expected ids and kind are part of the schema as literals. A
  // proof for another operation, interview or kind therefore fails like a malformed one.
  const Proof = v.object({
    protocolVersion: v.literal(1),
    operationId: v.literal(operationId),
    interviewId: v.literal(interviewId),
    kind: v.literal(kind),
    closedAt: v.pipe(v.string(), v.check(isDate)),
  });
  return readReply(Proof, knowledgeObject(value), 'KNOWLEDGE_CANCELLATION_INVALID');
}
