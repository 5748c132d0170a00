/*
 * Draws the document table of a knowledge base with its search, paging and row actions. The list,
 * its loading state and its errors live in `workspace`; kept here are only the typed search text
 * and the id of the document about to be deleted. Searches, further pages and changes all go
 * through `workspace`, while previews and management are handed to the parent. A deletion takes
 * two steps: the row sets the id, and the question it brings up starts the change.
 */
import { FileTextOutlined, MessageOutlined, SearchOutlined } from '@ant-design/icons';
import { Button, Input } from 'antd';
import { useState } from 'react';
import { useNavigate } from 'react-router-dom';
import { KNOWLEDGE_TITLE_MAX } from '#shared/knowledge/checks';
import type {
  DocumentListEntry,
  ExpectedVersion,
  VersionSummary,
} from '#shared/knowledge/documents';
import { t } from '#shared/text/i18n';
import { Card } from '../../frame/widgets/card';
import { EmptyView } from '../../frame/widgets/empty-view';
import { RowMark } from '../../frame/widgets/list';
import { StatusDot } from '../../frame/widgets/status-dot';
import { Waiting, Warning } from '../management/parts';
import { DeleteQuestion } from './delete-question';
import { documentStatus, newerVersionNote } from './document-status';
import type { Workspace } from './use-workspace';

interface DocumentAreaProps {
  workspace: Workspace;
  onManage(): void;
  onPreview(target: ExpectedVersion): void;
}

/** The documents of the selected base. */
export function DocumentArea({ workspace, onManage, onPreview }: DocumentAreaProps) {
  const { page, loading, error, searchTerm } = workspace.documents;
  const navigate = useNavigate();
  // What is typed is kept apart from `searchTerm`, the term that the workspace holds. It takes
  // that term over once, on mount.
  const [searchInput, setSearchInput] = useState(searchTerm);
  // Set while the question is open. Confirming clears it before the deletion starts, but the
  // callback still holds the id from its own render.
  const [doomedId, setDoomedId] = useState<string>();
  // No page yet also gives no rows, so the waiting and empty views below look at `page` itself to
  // tell the two apart.
  const rows = page?.list ?? [];
  const nextCursor = page?.nextCursor;

  // Without a page or an error the area is waiting. An empty list without an error gets a text
  // that depends on the term searched for, not on what is being typed. An error brings a retry
  // that loads without a cursor, while rows of a page still held remain in the table.
  return (
    <Card flush className="qv-documents">
      <form
        className="qv-knowledge-line qv-documents-head"
        onSubmit={(event) => {
          // Otherwise the browser would submit the form itself and reload the page.
          event.preventDefault();
          // Outer spaces are dropped, so " plan " searches for "plan". Typing alone starts no
          // search; it takes a submit.
          workspace.search(searchInput.trim());
        }}
      >
        <Input
          aria-label={t('knowledge.page.search')}
          placeholder={t('knowledge.page.search')}
          prefix={<SearchOutlined aria-hidden />}
          allowClear
          maxLength={KNOWLEDGE_TITLE_MAX}
          value={searchInput}
          onChange={({ target }) => {
            setSearchInput(target.value);
            // Emptying the field, by hand or with its clear button, searches at once, so the user
            // gets the unfiltered list back without a submit.
            if (target.value === '') workspace.search('');
          }}
        />
        <Button data-end type="text" disabled={workspace.busy} onClick={onManage}>
          {t('knowledge.page.manage')}
        </Button>
      </form>
      <Warning
        text={error}
        action={
          <Button size="small" onClick={() => workspace.loadDocuments()}>
            {t('knowledge.page.retry')}
          </Button>
        }
      />
      <table aria-busy={loading}>
        <thead>
          <tr>
            <th>{t('knowledge.page.colName')}</th>
            <th>{t('knowledge.page.colStatus')}</th>
            <th>{t('knowledge.page.colActions')}</th>
          </tr>
        </thead>
        <tbody>
          {rows.map((entry) => (
            <DocumentRow
              key={entry.id}
              entry={entry}
              workspace={workspace}
              onPreview={onPreview}
              onDelete={() => setDoomedId(entry.id)}
            />
          ))}
        </tbody>
      </table>
      {!page && !error && <Waiting label={t('knowledge.page.loadingDocs')} />}
      {page?.list.length === 0 && !error && (
        <EmptyView text={t(searchTerm ? 'knowledge.page.noResults' : 'knowledge.page.emptyDocs')} />
      )}
      <div className="qv-knowledge-line qv-documents-foot">
        {page && (
          <span className="qv-knowledge-quiet">
            {t('knowledge.page.shownCount', { n: rows.length })}
            {nextCursor && t('knowledge.page.hasMore')} {t('knowledge.page.statusNote')}
          </span>
        )}
        {nextCursor && (
          <Button
            size="small"
            loading={loading}
            onClick={() => workspace.loadDocuments(nextCursor)}
          >
            {t('knowledge.page.loadMore')}
          </Button>
        )}
        <Button data-end size="small" onClick={() => navigate('/interview-config')}>
          {t('knowledge.page.configure')}
        </Button>
      </div>
      {doomedId && (
        <DeleteQuestion
          title={t('knowledge.page.deleteDocTitle')}
          onDelete={() => workspace.change((client) => client.deleteDocument(doomedId))}
          onClose={() => setDoomedId(undefined)}
        />
      )}
    </Card>
  );
}

interface DocumentRowProps extends Pick<DocumentAreaProps, 'workspace' | 'onPreview'> {
  entry: DocumentListEntry;
  onDelete(): void;
}

function DocumentRow({ entry, workspace, onPreview, onDelete }: DocumentRowProps) {
  const { id: documentId, baseId, kind, title, enabled, currentVersion, latestVersion } = entry;
  // Names the document for both uses: a preview adds a version id to it, and an update sends it as
  // it is.
  const expected = { baseId, documentId, kind };
  const status = documentStatus(entry);

  function preview(version: VersionSummary | null): void {
    // A document may have no version yet. The buttons are disabled then, and this check also
    // satisfies the type.
    if (version) onPreview({ ...expected, versionId: version.id });
  }

  function toggle(): void {
    // Sends the revision that this row was drawn from together with the opposite of the flag
    // shown: an enabled document sends `enabled: false`.
    const change = { expectedRevision: entry.revision, enabled: !enabled };
    workspace.change((client) => client.updateDocument(expected, change));
  }

  // The title opens the current version and falls back to the latest, while the view button opens
  // the latest. With version 2 current and 3 the latest, they open 2 and 3. A busy workspace
  // blocks switching and deleting, but not previews.
  return (
    <tr data-enabled={enabled}>
      <td className="qv-document-name">
        <RowMark
          icon={kind === 'QA' ? <MessageOutlined /> : <FileTextOutlined />}
          tone={enabled ? 'info' : 'neutral'}
        />
        <button
          type="button"
          className="qv-row-title"
          title={title}
          disabled={!latestVersion}
          onClick={() => preview(currentVersion ?? latestVersion)}
        >
          {title}
        </button>
        <span className="qv-row-detail">
          {t(kind === 'QA' ? 'knowledge.page.typeQa' : 'knowledge.page.typeFile')}
        </span>
      </td>
      <td>
        <StatusDot tone={status.tone}>{status.text}</StatusDot>
        <div className="qv-document-newer">{newerVersionNote(entry)}</div>
      </td>
      <td className="qv-document-actions">
        <Button
          type="text"
          size="small"
          disabled={!latestVersion}
          onClick={() => preview(latestVersion)}
        >
          {t('knowledge.view')}
        </Button>
        <Button type="text" size="small" disabled={workspace.busy} onClick={toggle}>
          {t(enabled ? 'knowledge.page.disable' : 'knowledge.page.enable')}
        </Button>
        <Button type="text" size="small" danger disabled={workspace.busy} onClick={onDelete}>
          {t('knowledge.page.delete')}
        </Button>
      </td>
    </tr>
  );
}
