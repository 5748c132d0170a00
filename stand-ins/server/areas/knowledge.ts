/*
 * Answers requests about a caller's knowledge bases, their documents and the versions of those. A
 * handler first finds out who is calling and looks up the record among that caller's own, then
 * reads the body and changes the shared store in place. Bases are made through writeOnce and
 * edited through revise, while deleting also clears what hangs below. The endpoints for uploads
 * and for facts work on the same world and are merged in at the end.
 */
import type { KnowledgeCapabilities } from '#shared/api/capabilities';
import { KNOWLEDGE_PAGE_SIZE } from '#shared/knowledge/checks';
import type {
  DocumentListEntry,
  DocumentPage,
  DocumentVersionPage,
  VersionSummary,
} from '#shared/knowledge/documents';
import * as inputs from '#shared/knowledge/management/inputs';
import type { KnowledgeSelectionPreview } from '#shared/knowledge/selection';
import { read } from '../body';
import { wireTime } from '../clock';
import { ownRecord } from '../owned';
import { type Area, type Call, type Endpoints, Refusal } from '../routes';
import type { World } from '../world';
import { factEndpoints } from './knowledge/facts';
import { intakeEndpoints } from './knowledge/intake';
import { writeOnce } from './knowledge/operations';
import {
  addVersion,
  forgetDocuments,
  intakeReply,
  LIMITS,
  newRecord,
  PROCESSED_MS,
  pageAfter,
  revise,
  type StoredDocument,
  type StoredVersion,
  versionsOf,
  visitor,
} from './knowledge/records';
import { previewOf } from './knowledge/selection';

/** Knowledge bases and their documents. */
export function knowledge(world: World) {
  // Lists are read through stored each time: deleting a base puts a new array in its place, and a
  // list kept in a variable would go stale.
  const { clock, knowledge: stored } = world;

  const baseIn = (call: Call) =>
    ownRecord(visitor(world, call), stored.bases, call.params.id, '知识库不存在');
  const documentIn = (call: Call) =>
    ownRecord(visitor(world, call), stored.documents, call.params.id, '资料不存在');

  function basesOf(call: Call) {
    const { profile } = visitor(world, call);
    return stored.bases.filter(({ ownerId }) => ownerId === profile.id);
  }

  // Counts on versionsOf giving the newest first. The current version is the one the document
  // points to, which may be older than the latest, or null if none has that id.
  function listEntryOf(document: StoredDocument): DocumentListEntry {
    const versions = versionsOf(stored, document).map(summaryOf);
    const currentVersion = versions.find(({ id }) => id === document.currentVersionId) ?? null;
    return { ...document, currentVersion, latestVersion: versions[0] ?? null };
  }

  const endpoints: Endpoints = {
    'GET /knowledge/capabilities': (call): KnowledgeCapabilities => ({
      protocolVersion: 1,
      acceptNewData: true,
      retrievalEnabled: true,
      selectionEnabled: true,
      generationAdmissionEnabled: true,
      hasData: basesOf(call).length > 0,
      supportedSelectionVersions: [1],
      supportedGenerationVersions: [1],
      maxSelectedBases: 3,
      limits: LIMITS,
    }),

    'GET /knowledge/selection-preview': (call): KnowledgeSelectionPreview => ({
      protocolVersion: 1,
      observedAt: wireTime(clock.now()),
      selectionEnabled: true,
      retrievalEnabled: true,
      routeAvailable: true,
      bases: basesOf(call).map((base) => previewOf(stored, base)),
    }),

    'GET /knowledge/bases': basesOf,

    'POST /knowledge/bases': (call) => {
      const caller = visitor(world, call);
      const { name, operationId } = read(inputs.newBase, call.body);
      // The limit is checked inside the callback, so it concerns the making of a base and not a
      // request that merely repeats an earlier one.
      const id = writeOnce(stored, caller, 'BASE', operationId, () => {
        if (basesOf(call).length >= LIMITS.bases) throw new Refusal(409, '知识库数量已达上限');
        const base = { ...newRecord(caller.profile.id, clock.now()), name };
        stored.bases.push(base);
        return base;
      });
      // Only the id comes back from writeOnce, so the base is looked up again: one made by an
      // earlier request may have been deleted since.
      return ownRecord(caller, stored.bases, id, '知识库已删除');
    },

    'PATCH /knowledge/bases/{id}': (call) => {
      const base = baseIn(call);
      revise(world, base, read(inputs.baseChange, call.body));
      return base;
    },

    'DELETE /knowledge/bases/{id}': (call) => {
      const base = baseIn(call);
      stored.bases = stored.bases.filter((one) => one !== base);
      // Documents know their base only by its id, so they would stay behind in the store if they
      // weren't removed here too.
      forgetDocuments(stored, ({ baseId }) => baseId === base.id);
      return { deleted: true };
    },

    'GET /knowledge/bases/{id}/documents': (call): DocumentPage => {
      const { id } = baseIn(call);
      // Without a search the text is empty, which every title includes, so all documents of the
      // base are found.
      const search = (call.query.get('search') ?? '').toLowerCase();
      const found = stored.documents.filter(
        ({ baseId, title }) => baseId === id && title.toLowerCase().includes(search),
      );
      // Paging comes after the search, so a page is filled with matches, and versions are summed
      // up just for the documents on it.
      const { items, nextCursor } = pageAfter(found, call);
      return { protocolVersion: 1, list: items.map(listEntryOf), nextCursor };
    },

    'PATCH /knowledge/documents/{id}': (call) => {
      const document = documentIn(call);
      revise(world, document, read(inputs.documentChange, call.body));
      return document;
    },

    'DELETE /knowledge/documents/{id}': (call) => {
      const document = documentIn(call);
      forgetDocuments(stored, (one) => one === document);
      return { deleted: true };
    },

    'GET /knowledge/documents/{id}/versions': (call): DocumentVersionPage => {
      const document = documentIn(call);
      // Without "before" every number is smaller than infinity, so the first page starts at the
      // newest version.
      const before = Number(call.query.get('before') ?? Number.POSITIVE_INFINITY);
      const older = versionsOf(stored, document).filter(({ number }) => number < before);
      const versions = older.slice(0, KNOWLEDGE_PAGE_SIZE).map(summaryOf);
      // The last number shown is where the next page goes on, and null means that nothing older is
      // left. If a page held 2 of versions 5 to 1, it would show 5 and 4 and give 4; asking before
      // 4 then shows 3 and 2.
      const last = older.length > versions.length ? versions.at(-1) : undefined;
      return { protocolVersion: 1, document, versions, nextBeforeNumber: last?.number ?? null };
    },

    'GET /knowledge/documents/{id}/versions/{version}': (call) => {
      // The search is among this document's versions, so the id of another document's version
      // gives 404 as well.
      const version = versionsOf(stored, documentIn(call)).find(
        ({ id }) => id === call.params.version,
      );
      if (!version) throw new Refusal(404, '版本不存在');
      return intakeReply(version);
    },

    ...intakeEndpoints(world),
    ...factEndpoints(world),
  };

  const steer = {
    /** Another device saves the document of this title anew, with this text, and it is processed. */
    replaceElsewhere(title: string, text: string): void {
      // The first version found under the title is taken for the latest, which counts on new ones
      // standing at the front.
      const latest = stored.versions.find(({ document }) => document.title === title);
      if (!latest) throw new Error(`No document is called ${title}`);
      const { document, content } = latest;
      // The document's own revision is handed in, so this change can't be refused as out of date.
      revise(world, document, { expectedRevision: document.revision });
      // Only the text is new; the file name and the rest of the content carry over. The version is
      // dated back by the whole processing time, so no time has to pass before it is ready.
      addVersion(stored, document, { ...content, text }, clock.now() - PROCESSED_MS);
    },
  };
  return { endpoints, steer } satisfies Area;
}

/**
 * Picks the fields one by one, so that the text of a version doesn't travel with every list.
 */
function summaryOf({
  id,
  number,
  state,
  content,
  publishedAt,
  createdAt,
}: StoredVersion): VersionSummary {
  const { fileName, byteSize } = content;
  return { id, number, state, fileName, byteSize, publishedAt, createdAt };
}
