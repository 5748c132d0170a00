/*
 * Turns two raw server replies and the chosen ids into the selection that a session is created
 * with, or throws. The schemas check each reply's shape, and the preview then has to agree with
 * itself across its fields. Only after that are the ids held against the bases that can be used.
 * Malformed ids and a choice that the service can't take now give different errors, so a caller
 * can tell them apart.
 */
import * as v from 'valibot';
import type { KnowledgeCapabilities } from '#shared/api/capabilities';
import type { KnowledgeSelection } from '#shared/api/interview';
import { isVersionedUuid } from '#shared/base/uuid';
import { isCanonicalTime } from '#shared/time/timestamp';
import {
  allDistinct,
  demand,
  filledText,
  identifier,
  integer,
  KNOWLEDGE_NAME_MAX,
  listOf,
  readReply,
} from './checks';

/**
 * Also a literal in the capabilities schema: a server that reports another maximum has its whole
 * reply refused, so both sides have to change together.
 */
export const MAX_SELECTED_BASES = 3;

/**
 * Strict, so that [1, 2] is refused; a plain tuple would drop the 2 and pass.
 */
const onlyVersionOne = v.strictTuple([v.literal(1)]);

const capabilities = v.object({
  protocolVersion: v.literal(1),
  acceptNewData: v.boolean(),
  retrievalEnabled: v.boolean(),
  selectionEnabled: v.boolean(),
  generationAdmissionEnabled: v.boolean(),
  hasData: v.boolean(),
  supportedSelectionVersions: onlyVersionOne,
  supportedGenerationVersions: onlyVersionOne,
  maxSelectedBases: v.literal(MAX_SELECTED_BASES),
  limits: v.object({
    bases: integer,
    qa: integer,
    files: integer,
    bytes: integer,
    characters: integer,
    qaCharacters: integer,
    personalFacts: integer,
  }),
});

const previewBase = v.object({
  id: identifier,
  name: filledText(KNOWLEDGE_NAME_MAX),
  enabled: v.boolean(),
  state: v.picklist(['DISABLED', 'ROUTE_UNAVAILABLE', 'EMPTY', 'PARTIAL', 'READY']),
  totalDocuments: integer,
  readyDocuments: integer,
  excludedDocuments: integer,
});

const selectionPreview = v.object({
  protocolVersion: v.literal(1),
  observedAt: v.pipe(v.string(), v.check(isCanonicalTime)),
  selectionEnabled: v.boolean(),
  retrievalEnabled: v.boolean(),
  routeAvailable: v.boolean(),
  bases: listOf(previewBase, MAX_SELECTED_BASES),
});

/** The bases that could serve a session right now. */
export type KnowledgeSelectionPreview = v.InferOutput<typeof selectionPreview>;
export type SelectionPreviewBase = v.InferOutput<typeof previewBase>;
type SelectionBaseState = SelectionPreviewBase['state'];

export function parseKnowledgeCapabilities(raw: unknown): KnowledgeCapabilities {
  return readReply(capabilities, raw);
}

export function parseKnowledgeSelectionPreview(raw: unknown): KnowledgeSelectionPreview {
  const preview = readReply(selectionPreview, raw);
  // A repeated id would leave it open which entry speaks for the base.
  demand(allDistinct(preview.bases.map(({ id }) => id)));
  for (const base of preview.bases) {
    // With 5 documents of which 4 are ready, exactly 1 has to be excluded.
    demand(base.excludedDocuments === base.totalDocuments - base.readyDocuments);
    // A base that is disabled or has no route must report 0 ready documents, however many it
    // holds.
    demand(base.readyDocuments === 0 || (base.enabled && preview.routeAvailable));
    // The reported state is worked out again from the counts and switches, so later code can go by
    // the state alone.
    demand(base.state === selectionBaseState(base, preview.routeAvailable));
  }
  return preview;
}

/**
 * The order decides where several states fit: a disabled base stays DISABLED while the route is
 * down, and 0 ready with 3 excluded is EMPTY, not PARTIAL.
 */
export function selectionBaseState(
  base: Pick<SelectionPreviewBase, 'enabled' | 'readyDocuments' | 'excludedDocuments'>,
  routeAvailable: boolean,
): SelectionBaseState {
  if (!base.enabled) return 'DISABLED';
  if (!routeAvailable) return 'ROUTE_UNAVAILABLE';
  if (base.readyDocuments === 0) return 'EMPTY';
  return base.excludedDocuments > 0 ? 'PARTIAL' : 'READY';
}

export function isUsableBase({ state }: SelectionPreviewBase): boolean {
  return state === 'READY' || state === 'PARTIAL';
}

/** Whether the service lets any base be chosen at the moment. */
export function isSelectionOpen(
  caps: KnowledgeCapabilities,
  preview: KnowledgeSelectionPreview,
): boolean {
  // Both replies carry these two switches, and either one can close the selection.
  const isOpen = (says: KnowledgeCapabilities | KnowledgeSelectionPreview): boolean =>
    says.selectionEnabled && says.retrievalEnabled;
  return isOpen(caps) && isOpen(preview) && preview.routeAvailable;
}

/** What a new session is created with; nothing when no base is chosen. A stale choice is refused. */
export function prepareKnowledgeSelection(
  rawCaps: unknown,
  rawPreview: unknown,
  baseIds: readonly string[],
): KnowledgeSelection | undefined {
  const isChoice = baseIds.length <= MAX_SELECTED_BASES && allDistinct(baseIds);
  if (!isChoice || !baseIds.every(isVersionedUuid)) throw new Error('KNOWLEDGE_INPUT_INVALID');
  // Stands before the replies are looked at, so a session without bases starts even when neither
  // could be fetched.
  if (baseIds.length === 0) return undefined;
  // A missing reply asks for a new look instead of reaching the parsers.
  if (!rawCaps || !rawPreview) throw new Error('KNOWLEDGE_SELECTION_RECHECK');

  const caps = parseKnowledgeCapabilities(rawCaps);
  const preview = parseKnowledgeSelectionPreview(rawPreview);
  const usable = preview.bases.filter(isUsableBase).map(({ id }) => id);
  // One unusable id refuses the whole choice; it isn't shortened silently.
  if (!isSelectionOpen(caps, preview) || !baseIds.every((id) => usable.includes(id))) {
    throw new Error('KNOWLEDGE_SELECTION_RECHECK');
  }
  // The ids are copied in the order of choice, so later changes to the caller's array don't reach
  // the request.
  return { protocolVersion: 1, baseIds: [...baseIds] };
}
