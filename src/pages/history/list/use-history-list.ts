/*
 * Loads one page of records, tracks which of them are chosen, and deletes those. A new page number
 * makes a new read and so a new load, which the layout effect then runs. Replies are checked
 * against the view scope after each wait, so that a late one changes nothing.
 */
import { App } from 'antd';
import { useCallback, useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';
import type { InterviewRecord } from '#shared/api/interview';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
import { onServerBack } from '../../frame/root/server-reach';
import { dropUnsavedOf } from '../../frame/saved-text';
import { listViewState } from '../../frame/widgets/list-view-state';

/**
 * Used for the request, the last-page sum and the pager, which have to agree.
 */
export const HISTORY_PAGE_SIZE = 20;

/**
 * One value for all three states, so rows can never stand beside a loading or failed mark.
 */
type Listing = 'loading' | 'failed' | InterviewRecord[];

/** One page of the history, and the rows that are chosen on it. Nothing is kept between visits. */
export function useHistoryList() {
  const { message } = App.useApp();
  const [page, setPage] = useState(1);
  const [total, setTotal] = useState(0);
  const [listing, setListing] = useState<Listing>('loading');
  const [selected, setSelected] = useState<InterviewRecord[]>([]);
  const scope = useAsyncViewScope(`history:${page}`);

  /** By itself it leaves on the page that the list is missing, until it is there. */
  const read = useCallback(async () => {
    const isWanted = scope.begin('list');
    try {
      const reply = await api.getInterviews(page, HISTORY_PAGE_SIZE, 'ALL');
      if (!isWanted()) return;
      const rows = reply.data ?? [];
      const count = reply.total ?? 0;
      // With 20 records left and page 2 open this gives 1, and the step back to page 1 triggers
      // the next load. For 0 records it still gives 1, so an empty history stays on page 1.
      const lastPage = Math.max(1, Math.ceil(count / HISTORY_PAGE_SIZE));
      setTotal(count);
      // The last rows of the last page have been deleted; the pages before it are still there.
      if (rows.length === 0 && page > lastPage) setPage(lastPage);
      else setListing(rows);
    } catch {
      if (isWanted()) setListing('failed');
    }
  }, [scope, page]);
  const load = useCallback(() => {
    setListing('loading');
    setSelected([]);
    void read();
  }, [read]);
  // Runs before the browser paints, so the old rows do not appear under the new page number.
  useLayoutEffect(load, [load]);
  const readMissing = useEffectEvent(() => {
    // A string means loading or failed; rows that are already shown are left alone.
    if (typeof listing === 'string') void read();
  });
  useEffect(() => onServerBack(() => readMissing()), []);

  function select(record: InterviewRecord, isChosen: boolean): void {
    // Removal compares objects, so it needs the record as it came from rows.
    setSelected((before) =>
      isChosen ? [...before, record] : before.filter((one) => one !== record),
    );
  }

  async function deleteSelected(): Promise<void> {
    const isWanted = scope.capture();
    if (!isWanted() || selected.length === 0) return;
    // Waits for every deletion, so one refusal neither stops the others nor hides how they went.
    const results = await Promise.allSettled(
      selected.map(async ({ id, mode }) => {
        await (mode === 'PRACTICE' ? api.deletePracticeSession(id) : api.deleteInterview(id));
        dropUnsavedOf(`interview ${id}`);
      }),
    );
    // Once the view has moved on, neither a toast nor a reload follows.
    if (!isWanted()) return;
    const ok = results.filter(({ status }) => status === 'fulfilled').length;
    const failed = results.length - ok;
    if (failed === 0) message.success(t('history.list.deletedCount', { n: ok }));
    else if (ok === 0) message.error(t('history.deleteFailed'));
    else message.warning(t('history.list.deletedPartial', { ok, failed }));
    // Runs after failures too: it clears the selection and brings back whatever is still on the
    // server.
    load();
  }

  const rows = Array.isArray(listing) ? listing : [];
  const shows = listViewState({
    count: rows.length,
    loading: listing === 'loading',
    failed: listing === 'failed',
  });
  return { shows, rows, page, total, selected, setPage, load, select, deleteSelected };
}
