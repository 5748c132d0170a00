import { isTerminal, type KnowledgeStatus, type UnacceptedCancellation } from './status';

/** While a request for the operation is under way. */
const RUNNING_PHASES = ['REQUESTING', 'STREAMING', 'CANCELING'] as const;

export type KnowledgePhase =
  | (typeof RUNNING_PHASES)[number]
  /** The outcome is not known here: it can be read, or the operation cancelled, by its id. */
  | 'RECOVERABLE'
  | 'COMPLETED'
  | 'FAILED'
  | 'CANCELED';

/** All that is known here of one operation. */
export interface KnowledgeOperationSnapshot<Status = KnowledgeStatus> {
  operationId: string;
  generationId?: string;
  phase: KnowledgePhase;
  /** The last that the server told. */
  status: Status | null;
  /** What has streamed so far; only the status holds the answer that was stored. */
  provisionalText: string;
  /** Shown in place of an answer that the server refused for its content. */
  blockedMessage?: string;
  unacceptedCancellation?: UnacceptedCancellation;
}

/** Lets a window that opens late, or reloads, catch up. */
export interface KnowledgeSessionState<Update> {
  pendingOperationIds: string[];
  updates: Update[];
}

export const isRunning = (phase: unknown): boolean => RUNNING_PHASES.some((one) => one === phase);

export const isPhase = (value: unknown): value is KnowledgePhase =>
  isRunning(value) || isTerminal(value) || value === 'RECOVERABLE';
