/*
 * Renders the history list from the state that useHistoryList keeps. The hook's shows value picks
 * one of four bodies: bones, error card, empty view or rows. Ticking rows brings up the selection
 * bar, whose button opens the delete dialog, and confirming there calls the hook's deleteSelected.
 * The page itself holds only the state of that dialog.
 */
import { Button, Pagination } from 'antd';
import { useState } from 'react';
import { useNavigate } from 'react-router-dom';
import { t } from '#shared/text/i18n';
import { usePracticeCapabilities } from '../../frame/hooks/use-practice-capabilities';
import { AigcScoreNote } from '../../frame/widgets/aigc-notices';
import { SelectionBar } from '../../frame/widgets/bars';
import { Card } from '../../frame/widgets/card';
import { EmptyView } from '../../frame/widgets/empty-view';
import { List, ListBones } from '../../frame/widgets/list';
import { LoadErrorCard } from '../../frame/widgets/load-error-card';
import { Page, PageHeader } from '../../frame/widgets/page';
import { DeleteDialog } from '../delete-dialog';
import { HistoryRow } from './history-row';
import { HISTORY_PAGE_SIZE, useHistoryList } from './use-history-list';
import './history-list-page.css';

export function HistoryListPage() {
  const { shows, rows, page, total, selected, setPage, load, select, deleteSelected } =
    useHistoryList();
  // Decides only what an empty history offers; rows of practices are listed either way.
  const offersPractice = usePracticeCapabilities().visible;
  // The count stays while the dialog fades.
  const [asking, setAsking] = useState({ open: false, n: 0 });
  // One scored row is enough for the AI note. The comparison is with null, so a score of 0 counts,
  // while a row without a report, or with one marked noAnswers, does not.
  const hasScores = rows.some(({ report }) => !report?.noAnswers && report?.overallScore != null);

  // The pager hangs on total and not on shows, so it stays usable when a page fails to load; at
  // exactly 20 records it is left out. A row is chosen if selected holds the very same object,
  // which works because the hook stores the records it handed out. The dialog takes its number
  // from asking.n, since deleting ends in a load that empties selected.
  return (
    <Page className="qv-history-list">
      <PageHeader title={t('history.list.title')} status={hasScores && <AigcScoreNote />} />
      {selected.length > 0 && (
        <SelectionBar
          summary={
            <>
              {t('history.list.selected')} <strong>{selected.length}</strong>{' '}
              {t('history.list.selectedUnit')}
            </>
          }
        >
          <Button danger onClick={() => setAsking({ open: true, n: selected.length })}>
            {t('history.list.batchDelete')}
          </Button>
        </SelectionBar>
      )}
      {shows === 'loading' && <ListBones rows={5} label={t('common.loading')} />}
      {shows === 'error' && <LoadErrorCard title={t('history.list.loadFailed')} onRetry={load} />}
      {shows === 'empty' && <NoHistory offersPractice={offersPractice} />}
      {shows === 'list' && (
        <List>
          {rows.map((record) => (
            <HistoryRow
              key={record.id}
              record={record}
              isChosen={selected.includes(record)}
              onChoose={(isChosen) => select(record, isChosen)}
            />
          ))}
        </List>
      )}
      {total > HISTORY_PAGE_SIZE && (
        <Pagination
          align="end"
          current={page}
          total={total}
          pageSize={HISTORY_PAGE_SIZE}
          showSizeChanger={false}
          onChange={setPage}
        />
      )}
      <DeleteDialog
        open={asking.open}
        title={t('history.list.deleteTitle', { n: asking.n })}
        onDelete={deleteSelected}
        onClose={() => setAsking({ ...asking, open: false })}
      />
    </Page>
  );
}

/**
 * Offers a practice and an interview if practice is visible to this user, otherwise just a line of
 * text without buttons.
 */
function NoHistory({ offersPractice }: { offersPractice: boolean }) {
  const navigate = useNavigate();
  return (
    <Card>
      {offersPractice ? (
        <EmptyView
          mascot="acheng"
          title={t('history.list.emptyTitle')}
          text={t('history.list.emptyDesc')}
        >
          <Button type="primary" onClick={() => navigate('/practice')}>
            {t('history.list.practice')}
          </Button>
          <Button onClick={() => navigate('/interview-config')}>
            {t('history.list.startInterview')}
          </Button>
        </EmptyView>
      ) : (
        <EmptyView text={t('history.list.empty')} />
      )}
    </Card>
  );
}
