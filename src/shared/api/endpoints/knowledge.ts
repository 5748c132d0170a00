/*
 * Builds the calls for knowledge bases, their documents, versions, jobs and facts. Where `checked`
 * is used, the reply goes through a parser, which for intakes and facts also gets the ids or text
 * of the request. The other replies reach the caller as `unknown` or as a merely declared type.
 * Uploads take a detour through `uploadForm`, which turns the file and its fields into a form.
 */
import { parseKnowledgeSelectionPreview } from '#shared/knowledge/selection';
import { at, checked, form, get, patch, post, remove } from '../call';
import type { KnowledgeCapabilities } from '../capabilities';
import {
  checkKnowledgeBaseReply,
  checkKnowledgeFactReply,
  parseCoreIntakeResult,
} from '../knowledge-checks';
import { AI_TIMEOUT_MS } from '../time-limits';

/**
 * Allows 30 seconds and 65,536 bytes, and makes a redirect fail, where `requestOf` would otherwise
 * follow it. `as const` keeps 'error' a literal type instead of any string.
 */
const SMALL_READ = { timeoutMs: 30_000, maxBytes: 64 * 1024, redirect: 'error' } as const;

export interface KnowledgeUpload {
  file: Blob;
  fileName: string;
  /**
   * Chosen by the caller, who therefore still has it for `getKnowledgeReceipt` when the upload's
   * reply is lost.
   */
  operationId: string;
  /** A new version of this document, made from the revision that the person saw. */
  documentId?: string;
  /**
   * Counts only together with `documentId`; without that it is silently left out of the form.
   */
  expectedRevision?: number;
}

export const knowledgeEndpoints = {
  getKnowledgeCapabilities: () => get<KnowledgeCapabilities>('/knowledge/capabilities', SMALL_READ),
  getKnowledgeSelectionPreview: () =>
    checked(get('/knowledge/selection-preview', SMALL_READ), parseKnowledgeSelectionPreview),
  listKnowledgeBases: () => get('/knowledge/bases'),
  createKnowledgeBase: (body: object) =>
    checked(post('/knowledge/bases', body), checkKnowledgeBaseReply),
  updateKnowledgeBase: (id: string, body: object) => patch(at`/knowledge/bases/${id}`, body),
  deleteKnowledgeBase: (id: string) => remove(at`/knowledge/bases/${id}`),

  listKnowledgeDocuments: (baseId: string, query: { search?: string; cursor?: string } = {}) =>
    get(at`/knowledge/bases/${baseId}/documents`, { query: { ...query } }),
  saveKnowledgeQa: (baseId: string, body: object) =>
    checked(post(at`/knowledge/bases/${baseId}/qa`, body), (reply) =>
      parseCoreIntakeResult(reply, baseId, 'QA'),
    ),
  // `documentId` goes to the parser too, and is undefined when the upload makes a new document.
  uploadKnowledgeFile: (baseId: string, upload: KnowledgeUpload) =>
    checked(
      post(at`/knowledge/bases/${baseId}/files`, uploadForm(upload), { timeoutMs: AI_TIMEOUT_MS }),
      (reply) => parseCoreIntakeResult(reply, baseId, 'FILE', upload.documentId),
    ),
  getKnowledgeReceipt: (operationId: string, signal?: AbortSignal) =>
    get(at`/knowledge/operations/${operationId}/receipt`, { signal }),

  // Without `before` the address gets no query, since `addressOf` drops undefined values.
  listKnowledgeVersions: (documentId: string, before?: number) =>
    get(at`/knowledge/documents/${documentId}/versions`, { query: { before } }),
  getKnowledgeVersion: (documentId: string, versionId: string) =>
    get(at`/knowledge/documents/${documentId}/versions/${versionId}`),
  updateKnowledgeDocument: (id: string, body: object) =>
    patch(at`/knowledge/documents/${id}`, body),
  deleteKnowledgeDocument: (id: string) => remove(at`/knowledge/documents/${id}`),

  getKnowledgeJob: (id: string) => get(at`/knowledge/jobs/${id}`),
  cancelKnowledgeJob: (id: string) => post(at`/knowledge/jobs/${id}/cancel`),
  retryKnowledgeJob: (id: string) => post(at`/knowledge/jobs/${id}/retry`),

  listKnowledgeFacts: (documentId: string, versionId: string, cursor?: string) =>
    get(at`/knowledge/documents/${documentId}/versions/${versionId}/facts`, { query: { cursor } }),
  revokeKnowledgeFact: (id: string) => remove(at`/knowledge/facts/${id}`),
  // The excerpt is both sent and handed to the check, so the reply can be held against what was
  // confirmed.
  confirmKnowledgeFact: (versionId: string, body: { excerpt: string }) =>
    checked(post(at`/knowledge/versions/${versionId}/facts`, body), (reply) =>
      checkKnowledgeFactReply(reply, versionId, body.excerpt),
    ),
  getKnowledgeFactReceipt: (operationId: string, signal?: AbortSignal) =>
    get(at`/knowledge/fact-operations/${operationId}`, { signal }),
  getKnowledgeResumeProjects: (resumeId: string) =>
    get(at`/knowledge/resumes/${resumeId}/projects`),
};

function uploadForm(upload: KnowledgeUpload): FormData {
  const { file, fileName, operationId, documentId, expectedRevision = 0 } = upload;
  // The two version fields go together or not at all: spreading `false` adds nothing. A
  // `documentId` without a revision is sent with `expectedRevision` "0".
  return form({
    file: { file, fileName },
    operationId,
    ...(documentId !== undefined && { documentId, expectedRevision: String(expectedRevision) }),
  });
}
