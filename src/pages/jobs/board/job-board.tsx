/*
 * Puts the jobs page together from its header, the search tools and one of several bodies: an
 * error card, the empty state or the columns. Jobs and their moves come from the board object,
 * while the filter belongs to the caller, so this component changes neither by itself. Jobs are
 * grouped and searched anew on each render, and a drop in the columns goes straight to the board's
 * move.
 */
import { SearchOutlined } from '@ant-design/icons';
import { Button, Input, Switch } from 'antd';
import { type ReactNode, useId } from 'react';
import { groupByStatus } from '#shared/jobs/board';
import { t } from '#shared/text/i18n';
import { LoadErrorCard } from '../../frame/widgets/load-error-card';
import { Page, PageHeader } from '../../frame/widgets/page';
import { BoardColumns } from './board-columns';
import type { OpenFromCard } from './job-board-card';
import { JobsEmptyState } from './jobs-empty-state';
import type { BoardJobs } from './use-board-jobs';
import './job-board.css';

/** Which of the jobs the board shows. */
export interface BoardFilter {
  /**
   * Narrows what the groups hold, but not whether the board counts as empty: a search without hits
   * still shows columns or sections, not the empty state.
   */
  readonly query: string;
  /**
   * Set by the switch and also by the button that stands for the closed column.
   */
  readonly showsEnded: boolean;
}

interface JobBoardProps {
  board: BoardJobs;
  filter: BoardFilter;
  onFilter: (filter: BoardFilter) => void;
  /** Jobs can be added from a text or a picture. */
  offersAi: boolean;
  /** Leads to the page's other view. */
  switcher?: ReactNode;
  onAdd: () => void;
  onOpen: OpenFromCard;
}

export function JobBoard(props: JobBoardProps) {
  const { board, filter, onFilter, offersAi, switcher, onAdd, onOpen } = props;
  const { jobs, failed, reload, move } = board;
  const { query, showsEnded } = filter;
  // Passes the query along because onFilter takes the whole filter; the search input does the same
  // with showsEnded.
  const showEnded = (shows: boolean): void => onFilter({ query, showsEnded: shows });
  // Ties label and switch together with an id that is unique on the page.
  const switchId = useId();
  // False before the first answer, when jobs is undefined. The columns are then drawn from an
  // empty list, and the invitation to add a first job doesn't appear too early.
  const isEmpty = jobs?.length === 0;

  return (
    <Page width={1200} className="qv-jobs">
      <PageHeader
        title={t('jobs.board.title')}
        status={t('jobs.board.desc')}
        actions={
          <Button type="primary" onClick={onAdd}>
            {t('jobs.board.add')}
          </Button>
        }
      />
      <div className="qv-jobs-tools">
        {switcher}
        {jobs && !isEmpty && (
          <>
            <Input
              className="qv-jobs-search"
              allowClear
              prefix={<SearchOutlined aria-hidden />}
              placeholder={t('jobs.board.search')}
              aria-label={t('jobs.board.search')}
              value={query}
              onChange={({ target }) => onFilter({ showsEnded, query: target.value })}
            />
            <label htmlFor={switchId}>
              <Switch id={switchId} size="small" checked={showsEnded} onChange={showEnded} />
              {t('jobs.board.showEnded')}
            </label>
          </>
        )}
      </div>
      {failed && <LoadErrorCard title={t('jobs.loadFailed')} onRetry={() => void reload()} />}
      {isEmpty && <JobsEmptyState offersAi={offersAi} onAdd={onAdd} />}
      {!failed && !isEmpty && (
        <BoardColumns
          groups={groupByStatus(jobs ?? [], query)}
          showsEnded={showsEnded}
          onShowEnded={() => showEnded(true)}
          onMove={(jobId, status) => void move(jobId, status)}
          onOpen={onOpen}
        />
      )}
    </Page>
  );
}
