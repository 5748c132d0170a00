import {
  parseKnowledgeCapabilities,
  parseKnowledgeSelectionPreview,
} from '#shared/knowledge/selection';
import { checked, get } from '../api/call';

export const KNOWLEDGE_LIMITS = {
  timeoutMs: 30_000,
  maxBytes: 64 * 1024,
  redirect: 'error',
} as const;

/** What any page may ask about knowledge. All else goes through the `KnowledgeManagementClient`. */
export const knowledgeEndpoints = {
  getKnowledgeCapabilities: () =>
    checked(get('/knowledge/capabilities', KNOWLEDGE_LIMITS), parseKnowledgeCapabilities),
  getKnowledgeSelectionPreview: () =>
    checked(get('/knowledge/selection-preview', KNOWLEDGE_LIMITS), parseKnowledgeSelectionPreview),
};
