/*
 * Holds the state and operations of a document preview: the chosen version with its content, the
 * list of versions, and a rename or edit in progress. The choice, the new title and the edit live
 * in one object, kept under a name built from the document id, so a later mount can resume from
 * it. Content and list are two separate readings, while changes go through one deed. A successful
 * change reloads both readings, and the page hears of changes through `onChanged`.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { demand } from '#shared/knowledge/checks';
import {
  type DocumentVersionPage,
  type ExpectedVersion,
  type IntakeResult,
  isSettled,
} from '#shared/knowledge/documents';
import type { KnowledgeManagementClient } from '#shared/knowledge/management/client';
import { useLatest } from '../../frame/hooks/use-latest';
import { type FormName, useKeptForm, useRecalledForm } from '../../frame/session/form-memory';
import type { EditedDocument } from '../intake/intake-dialog';
import { useDeed, useFocusAfterWork } from '../management/use-deed';
import { useReading, withNextPage } from '../management/use-reading';
import { recheckSubmissions } from '../recovery/recovery-store';

export interface PreviewSubject {
  client: KnowledgeManagementClient;
  /** Names the version to show first. */
  expected: ExpectedVersion;
  onChanged(): void;
}

interface Doing {
  versionId: string;
  /** What the field holds while the document is being renamed. */
  newTitle?: string | undefined;
  editing?: EditedDocument | undefined;
}

export type DocumentPreview = ReturnType<typeof useDocumentPreview>;

/** One version of a document, the list of the others, and what can be done to the document. */
export function useDocumentPreview(subject: PreviewSubject) {
  const { client, expected } = subject;
  const latest = useLatest(subject);
  const name: FormName<Doing> = `knowledge-preview:${expected.documentId}`;
  const recalled = useRecalledForm(name)?.state;
  // A recalled state wins over `expected.versionId`. The initial value counts at the first render
  // only, so a later change of `expected` doesn't move the selection.
  const [doing, setDoing] = useState(recalled ?? { versionId: expected.versionId });
  useKeptForm(name, doing);
  const { versionId } = doing;
  // Patches merge into the latest state, so ending a rename with `newTitle: undefined` leaves
  // `versionId` and `editing` as they are.
  const update = (patch: Partial<Doing>): void => setDoing((before) => ({ ...before, ...patch }));

  const shown = useReading<IntakeResult>(name);
  const versions = useReading<DocumentVersionPage>(name);
  const deed = useDeed(name);
  const busy = shown.loading || deed.busy;
  const refreshFocus = useFocusAfterWork(busy);

  function loadShown(id: string): Promise<void> {
    return shown.read(() => client.getDocumentVersion({ ...expected, versionId: id }));
  }

  function loadVersions(before?: number): Promise<void> {
    return versions.read(
      () => client.listDocumentVersions(expected, before),
      before ? extended : undefined,
    );
  }

  const reload = () => Promise.all([loadShown(versionId), loadVersions()]);
  const open = useEffectEvent(reload);
  // Runs once per mount. The effect event lets it call `reload` without listing it as a
  // dependency, so choosing another version doesn't trigger a second load here.
  useEffect(() => void open(), []);

  return {
    ...doing,
    shown: shown.value,
    versions,
    busy,
    error: deed.error || shown.error,
    refreshButton: refreshFocus.ref,
    loadVersions,
    setNewTitle: (newTitle: string | undefined) => update({ newTitle }),

    refresh(): void {
      deed.clearError();
      void reload();
    },

    choose(id: string): void {
      deed.clearError();
      shown.show();
      update({ versionId: id });
      // The id is passed on because `versionId` in this closure is still the previous choice until
      // the next render.
      void loadShown(id);
    },

    // `finally` tells the page after a failure too, since a failed request may still have changed
    // something on the server.
    change(work: () => Promise<unknown>): void {
      refreshFocus.request();
      void deed.run(
        // The page has to hear of it even when the drawer was closed meanwhile.
        () => work().finally(() => latest().onChanged()),
        () => {
          update({ newTitle: undefined });
          return reload();
        },
        reload,
      );
    },

    startEdit(): void {
      void deed.run(
        () => readNewest(client, expected),
        ({ page, editing }) => {
          versions.show(page);
          update({ editing });
        },
        refreshFocus.request,
      );
    },

    endEdit(wasSaved: boolean): void {
      update({ editing: undefined });
      // Runs even when nothing was reported as saved, because a submission with an unknown outcome
      // may remain.
      recheckSubmissions();
      if (!wasSaved) return;
      refreshFocus.request();
      latest().onChanged();
      void reload();
    },
  };
}

/** An edit starts from the newest version, whichever is shown, and only once that is settled. */
async function readNewest(client: KnowledgeManagementClient, expected: ExpectedVersion) {
  const page = await client.listDocumentVersions(expected);
  const [newest] = page.versions;
  // An empty list leaves `newest` undefined and is refused with the same code as an unsettled
  // version.
  demand(newest && isSettled(newest.state), 'KNOWLEDGE_STILL_PROCESSING');
  const { document, version } = await client.getDocumentVersion({
    ...expected,
    versionId: newest.id,
  });
  // The document may change between the two requests. If the list came with revision 7 and the
  // version comes with 8, the edit is refused, so `expectedRevision` agrees with both reads.
  demand(
    document.revision === page.document.revision && isSettled(version.state),
    'KNOWLEDGE_HTTP_409',
  );
  const { question, answer } = version;
  return {
    page,
    editing: { documentId: document.id, expectedRevision: document.revision, question, answer },
  };
}

/**
 * The fields of the older page win, so its paging position replaces the previous one, while the
 * versions of both pages are joined.
 */
function extended(older: DocumentVersionPage, shown: DocumentVersionPage): DocumentVersionPage {
  return { ...older, versions: withNextPage(shown.versions, older.versions) };
}
