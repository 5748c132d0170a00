/*
 * Holds the state behind the knowledge page: the client, the bases with the selected one, and the
 * documents of that base. A client starts the reading of the bases; the base id that results, or a
 * new search term, starts the reading of the documents. Changes run one level above this and have
 * the lists read again when they end. What was read last is kept under viewKey, so that a page
 * that is opened again starts with content instead of a spinner.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import type { DocumentPage } from '#shared/knowledge/documents';
import type { KnowledgeManagementClient } from '#shared/knowledge/management/client';
import { t } from '#shared/text/i18n';
import { useLatest } from '../../frame/hooks/use-latest';
import { createKnowledgeManagementClient } from '../management/client';
import { knowledgeErrorMessage } from '../management/texts';
import { useDeed } from '../management/use-deed';
import { useReading, withNextPage } from '../management/use-reading';
import {
  clearKnowledgeView,
  type KnowledgeView,
  readKnowledgeView,
  writeKnowledgeView,
} from './kept-view';

type Shelf = Omit<KnowledgeView, 'page'>;

interface Listing {
  baseId: string;
  firstPage: DocumentPage;
  /** With all that was loaded behind the first. */
  page: DocumentPage;
}

type Access =
  | { kind: 'opening' }
  | { kind: 'open'; client: KnowledgeManagementClient }
  | { kind: 'closed'; error: string };

export type Workspace = ReturnType<typeof useWorkspace>;

/** The bases of one sign-in, and the documents of the one that is selected, as they were last read. */
export function useWorkspace(ownerId: string, viewKey: string, firstBaseId: string | undefined) {
  const access = useAccess(ownerId);
  const client = access.kind === 'open' ? access.client : undefined;
  // Read once, for the first render. The effect below keeps writing the view, and those writes
  // must not flow back into a page that is already running.
  const [cached] = useState(() => readKnowledgeView(viewKey));
  const shelf = useReading<Shelf>('knowledge-bases', cached);
  const listing = useReading(
    'knowledge-documents',
    cached?.page && listingOf(cached.baseId, cached.page),
  );
  const deed = useDeed('knowledge-workspace');
  const [searchTerm, setSearchTerm] = useState('');

  // Closed access hides the bases even if they came from the kept view, so nothing can be selected
  // or changed without a client.
  const {
    caps,
    bases = [],
    baseId = '',
  }: Partial<Shelf> = (access.kind !== 'closed' && shelf.value) || {};
  // An answer for a base that is no longer selected is dropped here, so its documents never appear
  // under another base.
  const listed = listing.value?.baseId === baseId ? listing.value : undefined;
  const error = access.kind === 'closed' ? access.error : deed.error || shelf.error;
  // Also true while the client is being made, and in the gap before its first read has begun. Once
  // there is a client, kept capabilities or an error end the wait, and then just a running read
  // counts.
  const basesLoading = access.kind !== 'closed' && (shelf.loading || !(client && (caps || error)));

  function loadBases(preferredId?: string): void {
    if (!client) return;
    void shelf.read(async () => {
      deed.clearError();
      const [caps, bases] = await Promise.all([client.getCapabilities(), client.listBases()]);
      // The order of wishes: the base asked for by the caller, the one selected when the read
      // began, the one remembered from an earlier visit.
      return selecting({ caps, bases }, preferredId, baseId, firstBaseId);
    });
  }

  function loadDocuments(cursor?: string): void {
    if (!client || !baseId) {
      listing.show();
      return;
    }
    // With a cursor the answer is joined to the pages shown; without one it replaces them.
    void listing.read(
      async () =>
        listingOf(baseId, await client.listDocuments(baseId, { search: searchTerm, cursor })),
      cursor ? extended : undefined,
    );
  }

  // Reads the documents of the base that is selected now. If the new list selects another one, the
  // effect on baseId reads those afterwards.
  function refreshAll(preferredId?: string): void {
    loadBases(preferredId);
    loadDocuments();
  }
  const latest = useLatest({ refreshAll, loadBases });

  /** Whatever became of a change, the lists tell: they are read again, also after a failure. */
  function change(
    work: (client: KnowledgeManagementClient) => Promise<unknown>,
    onDone?: () => void,
    readAgain = (): void => latest().refreshAll(),
  ): void {
    if (!client) return;
    void deed.run(
      () => work(client).finally(readAgain),
      () => onDone?.(),
    );
  }

  // An effect event sees the values of the latest render without being a dependency, so the bases
  // are read once for each client and not whenever baseId changes.
  const open = useEffectEvent((_: KnowledgeManagementClient) => loadBases());
  useEffect(() => client && open(client), [client]);

  const follow = useEffectEvent((_: KnowledgeManagementClient, _baseId: string, _search: string) =>
    loadDocuments(),
  );
  useEffect(() => client && follow(client, baseId, searchTerm), [client, baseId, searchTerm]);

  // A search result must not be kept as the plain first page, nor a list that is still loading or
  // has failed.
  const isAtRest = !(basesLoading || listing.loading || listing.error || searchTerm);
  // Has no dependency list, so it runs after each render and the kept view follows the state. An
  // error removes the view, and the next visit then starts with a fresh read.
  useEffect(() => {
    if (error) clearKnowledgeView();
    else if (caps && isAtRest)
      writeKnowledgeView(viewKey, { caps, bases, baseId, page: listed?.firstPage });
  });

  return {
    client,
    caps,
    bases,
    base: bases.find(({ id }) => id === baseId),
    basesLoading,
    error,
    busy: deed.busy,
    canIntake: client !== undefined && caps?.acceptNewData === true && !deed.busy,
    documents: { page: listed?.page, loading: listing.loading, error: listing.error, searchTerm },
    /** Also for what ends after the page has moved on to another base. */
    refreshAll: (preferredId?: string) => latest().refreshAll(preferredId),
    loadDocuments,
    change,

    // Clears the old documents and the search together with the new choice. The effect then sees
    // both changes at once and reads the new base a single time, without the old term.
    choose(chosenId: string): void {
      if (!caps || chosenId === baseId) return;
      listing.show();
      shelf.show({ caps, bases, baseId: chosenId });
      setSearchTerm('');
    },

    search(term: string): void {
      if (term === searchTerm) return;
      listing.show();
      setSearchTerm(term);
    },

    /** Its documents aren't asked for again: those of the next base follow. */
    deleteBase(onDone: () => void): void {
      change(
        (client) => client.deleteBase(baseId),
        onDone,
        () => latest().loadBases(),
      );
    },
  };
}

/** The page's client. Once the session has taken it away, only a new page gets one. */
function useAccess(ownerId: string): Access {
  const [access, setAccess] = useState<Access>({ kind: 'opening' });
  // The cleanup disposes of the client when the owner changes or the page goes. If creating it
  // throws, there is nothing to dispose of, and the failure becomes closed access with its
  // message.
  useEffect(() => {
    try {
      const client = createKnowledgeManagementClient(ownerId, () =>
        setAccess({ kind: 'closed', error: t('knowledge.page.envChanged') }),
      );
      setAccess({ kind: 'open', client });
      return () => client.dispose();
    } catch (failure) {
      return setAccess({ kind: 'closed', error: knowledgeErrorMessage(failure) });
    }
  }, [ownerId]);
  return access;
}

/** Selects the first of the wanted bases that is there, else the first of all. */
function selecting(shelf: Omit<Shelf, 'baseId'>, ...wanted: (string | undefined)[]): Shelf {
  // For example, with the ids a and c and the wishes undefined, b, c, the result is c: undefined
  // is skipped and b isn't there. With no bases at all it is the empty string, for which no
  // documents are read.
  const ids = shelf.bases.map(({ id }) => id);
  return { ...shelf, baseId: wanted.find((id) => id && ids.includes(id)) ?? ids[0] ?? '' };
}

function listingOf(baseId: string, page: DocumentPage): Listing {
  return { baseId, firstPage: page, page };
}

/**
 * The newly read page brings the cursor data and the joined list, while firstPage stays that of
 * the shown listing, because that is the one to be kept.
 */
function extended({ page }: Listing, shown: Listing): Listing {
  return { ...shown, page: { ...page, list: withNextPage(shown.page.list, page.list) } };
}
