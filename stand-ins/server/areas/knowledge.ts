import type { KnowledgeCapabilities } from '#shared/api/capabilities';
import type { Area } from '../routes';
import type { World } from '../world';

interface Knowledge {
  bases: { id: string; ownerId: string }[];
  documents: { id: string; baseId: string }[];
}

export function seedKnowledge(_nowMs: number): Knowledge {
  return { bases: [], documents: [] };
}

/** Knowledge bases and their documents. */
export function knowledge({ sessions }: World) {
  return {
    endpoints: {
      'GET /knowledge/capabilities': (call): KnowledgeCapabilities => {
        sessions.callerOf(call);
        return {
          protocolVersion: 1,
          acceptNewData: false,
          retrievalEnabled: false,
          selectionEnabled: false,
          generationAdmissionEnabled: false,
          hasData: false,
          supportedSelectionVersions: [1],
          supportedGenerationVersions: [1],
          maxSelectedBases: 3,
          limits: {
            bases: 3,
            qa: 200,
            files: 30,
            bytes: 52_428_800,
            characters: 2_000_000,
            qaCharacters: 4_000,
            personalFacts: 100,
          },
        };
      },
    },
  } satisfies Area;
}
