/*
 * Turns error codes and version states into translated text for the knowledge views. Both tables
 * hold text keys, and `t` is called only when a label is asked for. An error goes through its
 * message to a key, while a version's label is built from its state and from whether it is the
 * current one.
 */
import type { VersionState, VersionSummary } from '#shared/knowledge/documents';
import { errorMessageOr } from '#shared/text/error-message';
import { type TextKey, t } from '#shared/text/i18n';

/**
 * Several codes may share a text: 404 and 409 both say that the state has changed. A code without
 * an entry falls back to the general text in `knowledgeErrorMessage`.
 */
const ERROR_TEXTS = new Map<string, TextKey>([
  ['KNOWLEDGE_VERSION_CHANGED', 'knowledge.error.selectionChanged'],
  ['KNOWLEDGE_EXCERPT_CHANGED', 'knowledge.error.selectionChanged'],
  ['KNOWLEDGE_RESUME_PROJECT_CHANGED', 'knowledge.error.resumeChanged'],
  ['KNOWLEDGE_HTTP_409', 'knowledge.error.stateChanged'],
  ['KNOWLEDGE_HTTP_403', 'knowledge.error.unavailable'],
  ['KNOWLEDGE_HTTP_404', 'knowledge.error.stateChanged'],
  ['KNOWLEDGE_OPERATION_PENDING', 'knowledge.error.notFoundYet'],
  ['KNOWLEDGE_OPERATION_UNKNOWN', 'knowledge.error.notArrived'],
  ['KNOWLEDGE_RECOVERY_REQUIRED', 'knowledge.error.tooManyOpen'],
  ['KNOWLEDGE_HTTP_429', 'knowledge.error.rateLimited'],
  ['KNOWLEDGE_HTTP_413', 'knowledge.error.tooLarge'],
  ['KNOWLEDGE_HTTP_415', 'knowledge.error.badFormat'],
  ['KNOWLEDGE_FILE_CHANGED', 'knowledge.error.fileChanged'],
  ['KNOWLEDGE_INPUT_INVALID', 'knowledge.error.invalid'],
  ['KNOWLEDGE_SCOPE_CHANGED', 'knowledge.error.envChanged'],
  ['KNOWLEDGE_RECOVERY_BUSY', 'knowledge.error.checking'],
  ['KNOWLEDGE_STILL_PROCESSING', 'knowledge.preview.stillProcessing'],
]);

/**
 * The `Record` type makes the compiler demand a label for each `VersionState`, so the lookup needs
 * no fallback.
 */
const KNOWLEDGE_STATE_LABELS: Record<VersionState, TextKey> = {
  UPLOADING: 'knowledge.state.uploading',
  QUEUED: 'knowledge.state.queued',
  PROCESSING: 'knowledge.state.processing',
  READY: 'knowledge.state.ready',
  FAILED: 'knowledge.state.failed',
  CANCELED: 'knowledge.cancelled',
  DELETING: 'knowledge.state.deleting',
  DELETED: 'knowledge.state.deleted',
};

export function knowledgeErrorMessage(error: unknown): string {
  const code = errorMessageOr(error, '');
  return t(ERROR_TEXTS.get(code) ?? 'knowledge.error.unknown');
}

export function knowledgeStateLabel(state: VersionState): string {
  return t(KNOWLEDGE_STATE_LABELS[state]);
}

export function knowledgeVersionLabel(
  { id, number, state }: Pick<VersionSummary, 'id' | 'number' | 'state'>,
  currentVersionId: string | null,
): string {
  // Being current outweighs the state. With `currentVersionId` 'b', version 'b' is labelled
  // active, a READY 'a' replaced, and a FAILED 'a' keeps its state label. When the id is null no
  // version matches, so a READY one reads as replaced.
  const outOfUse = state === 'READY' ? t('knowledge.version.replaced') : knowledgeStateLabel(state);
  const usage = id === currentVersionId ? t('knowledge.version.active') : outOfUse;
  return t('knowledge.version.label', { n: number, usage });
}
