import type { KnowledgeCapabilities } from '#shared/api/capabilities';
import { failureStatus } from '#shared/api/failure-status';
import type { KnowledgeSelection } from '#shared/api/interview';
import { throwCoded } from '#shared/knowledge/management/line';
import {
  type KnowledgeSelectionPreview,
  prepareKnowledgeSelection,
} from '#shared/knowledge/selection';
import { api } from '../../frame/api/api';

/** What the knowledge service can do for a session that would start now. */
interface KnowledgeOffer {
  caps: KnowledgeCapabilities;
  preview: KnowledgeSelectionPreview;
}

async function readKnowledgeOffer(): Promise<KnowledgeOffer> {
  const [caps, preview] = await Promise.all([
    api.getKnowledgeCapabilities(),
    api.getKnowledgeSelectionPreview(),
  ]);
  return { caps, preview };
}

/** For `useQuery`, wherever bases are chosen. */
export const knowledgeOfferQuery = {
  queryKey: ['account', 'knowledge', 'selection'],
  queryFn: readKnowledgeOffer,
  staleTime: 0,
  retry: false,
};

/** Asks once more, just before a session is created, whether the chosen bases can serve it. */
export async function confirmKnowledgeSelection(
  baseIds: readonly string[],
): Promise<KnowledgeSelection | undefined> {
  if (baseIds.length === 0) return undefined;
  const { caps, preview } = await readKnowledgeOffer().catch(blameKnowledge);
  const selection = prepareKnowledgeSelection(caps, preview, baseIds);
  if (!caps.generationAdmissionEnabled) throw new Error('KNOWLEDGE_NOT_READY');
  return selection;
}

/** Passes on a failure of the knowledge service as one that a launch without it gets around. */
export function blameKnowledge(error: unknown): never {
  const status = failureStatus(error);
  if (status !== undefined) throw new Error(`KNOWLEDGE_HTTP_${status}`);
  throwCoded(error);
}
