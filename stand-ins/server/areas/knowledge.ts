import type { KnowledgeCapabilities } from '#shared/api/capabilities';
import { type KnowledgeSelectionPreview, selectionBaseState } from '#shared/knowledge/selection';
import { wireTime } from '../clock';
import { type Owned, ownedBy } from '../owned';
import type { Area } from '../routes';
import { SEED_ACCOUNT } from '../seed';
import type { World } from '../world';

interface Knowledge {
  bases: Owned<{ id: string; name: string; enabled: boolean }>[];
  /** A document without a current version has nothing that an answer could use. */
  documents: { id: string; baseId: string; enabled: boolean; currentVersionId: string | null }[];
}

export function seedKnowledge(_nowMs: number): Knowledge {
  const owned = { ownerId: SEED_ACCOUNT.profile.id, enabled: true };
  const notes = { id: '6e1c9a74-58d2-4b3f-a0c6-2f7d81e4b935', name: '项目复盘笔记', ...owned };
  const intro = { id: 'b83f05d1-9e6a-4c27-8d54-c1a72e90f6b8', name: '英文自我介绍', ...owned };
  const documents = ['settlement', 'first-paint', 'charts'].map((id) => ({
    id,
    baseId: notes.id,
    enabled: id !== 'charts',
    currentVersionId: `${id}-1`,
  }));
  return { bases: [notes, intro], documents };
}

/** Knowledge bases and their documents. */
export function knowledge({ clock, sessions, knowledge: { bases, documents } }: World) {
  return {
    endpoints: {
      'GET /knowledge/capabilities': (call): KnowledgeCapabilities => {
        const caller = sessions.callerOf(call);
        return {
          protocolVersion: 1,
          acceptNewData: false,
          retrievalEnabled: true,
          selectionEnabled: true,
          generationAdmissionEnabled: true,
          hasData: ownedBy(caller, bases).length > 0,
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

      'GET /knowledge/selection-preview': (call): KnowledgeSelectionPreview => ({
        protocolVersion: 1,
        observedAt: wireTime(clock.now()),
        selectionEnabled: true,
        retrievalEnabled: true,
        routeAvailable: true,
        bases: ownedBy(sessions.callerOf(call), bases).map(({ id, name, enabled }) => {
          const all = documents.filter(({ baseId }) => baseId === id);
          const ready = all.filter((one) => enabled && one.enabled && one.currentVersionId);
          const base = {
            id,
            name,
            enabled,
            totalDocuments: all.length,
            readyDocuments: ready.length,
            excludedDocuments: all.length - ready.length,
          };
          return { ...base, state: selectionBaseState(base, true) };
        }),
      }),
    },
  } satisfies Area;
}
