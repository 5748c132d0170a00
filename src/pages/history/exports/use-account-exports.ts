import { App } from 'antd';
import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import { create } from 'zustand';
import { exportUnavailable } from '#shared/history/account-export';
import { t } from '#shared/text/i18n';
import { every } from '#shared/time/clock';
import { api } from '../../frame/api/api';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
import { whileSignedIn } from '../../frame/hooks/use-signed-in-id';
import { pageClock } from '../../frame/time/page-clock';
import { isWindowHidden } from '../../frame/window-visibility';
import { actOnExport, type ExportAction, getPendingAccountExports } from './export-actions';
import {
  type AccountExportRow,
  accountExportErrorText,
  isOpenExportRow,
  rowToPoll,
} from './export-rows';

const ACCOUNT_EXPORT_POLL_MS = 5000;

const NONE: readonly AccountExportRow[] = [];

/** By user and server. Whatever is under way when the settings are left goes on, and is still there later. */
const useExportRows = create<Record<string, readonly AccountExportRow[]>>(() => ({}));

/** The requests of the signed-in user: those of this visit, and those that earlier ones left. */
export function useAccountExports(userId: string) {
  const { message } = App.useApp();
  const scope = useAsyncViewScope('account-export');
  const key = [userId, api.getBaseURL()].join();
  const rows = useExportRows((all) => all[key] ?? NONE);
  const [ready, setReady] = useState(false);
  const [error, setError] = useState('');

  /** Two clicks can come before the next render. */
  const latestRows = () => useExportRows.getState()[key] ?? NONE;
  const isFree = (all: typeof rows) => !all.some((row) => row.busy || isOpenExportRow(row));

  const edit = useCallback(
    (next: (shown: readonly AccountExportRow[]) => readonly AccountExportRow[]): void =>
      useExportRows.setState((all) => ({ [key]: next(all[key] ?? NONE) })),
    [key],
  );

  const load = useCallback(() => {
    try {
      const receipts = getPendingAccountExports();
      edit((shown) => [
        ...shown,
        ...receipts.filter(({ requestKey }) => !shown.some((row) => row.requestKey === requestKey)),
      ]);
      setReady(true);
      setError('');
    } catch {
      setReady(false);
      setError(t('settings.export.loadFailed'));
    }
  }, [edit]);

  function remove({ requestKey }: AccountExportRow): void {
    edit((shown) => shown.filter((row) => row.requestKey !== requestKey));
  }

  async function act(row: AccountExportRow, action: ExportAction): Promise<void> {
    const { requestKey } = row;
    if (latestRows().find((one) => one.requestKey === requestKey)?.busy) return;
    const change = (news: Partial<AccountExportRow>): void =>
      edit((shown) =>
        shown.map((one) => (one.requestKey === requestKey ? { ...one, ...news } : one)),
      );
    const isShown = scope.capture();
    const isSignedIn = whileSignedIn(userId);
    /** Saving takes minutes on a slow line, and nobody has to watch it. */
    const tellElsewhere = (isSaved: boolean): void => {
      if (action !== 'save' || isShown() || !isSignedIn()) return;
      if (isSaved) message.success(t('settings.export.savedElsewhere'));
      else message.error(t('settings.export.saveFailedElsewhere'));
    };
    // "Saved" must not stand beside the failure of a later save.
    change({ busy: true, ...(action === 'save' && { saved: false }) });
    try {
      const news = await actOnExport(row, action);
      change({ ...news, error: undefined, busy: false });
      // A dialog that was closed without a choice has ended nothing.
      if (news.saved || news.status) tellElsewhere(news.saved === true);
    } catch (failure) {
      // The next login finds the request in the journal, and asks how it went.
      if (!isSignedIn()) return remove(row);
      if (!row.jobId && exportUnavailable(failure)) {
        remove(row);
        setError(accountExportErrorText(failure));
      } else change({ error: accountExportErrorText(failure), busy: false });
      tellElsewhere(false);
    }
  }

  function create(): void {
    if (!ready || !isFree(latestRows())) return;
    const row = { requestKey: crypto.randomUUID(), jobId: null };
    edit((shown) => [row, ...shown]);
    setError('');
    void act(row, 'create');
  }

  const poll = useEffectEvent(() => {
    const row = rowToPoll(rows);
    if (row && !isWindowHidden()) void act(row, 'query');
  });
  useEffect(() => {
    load();
    return every(pageClock, ACCOUNT_EXPORT_POLL_MS, () => poll());
  }, [load]);
  useEffect(() => () => edit((shown) => shown.filter((row) => row.busy)), [edit]);

  return {
    rows,
    ready,
    error,
    busy: rows.some((row) => row.busy),
    canRequest: ready && isFree(rows),
    load,
    act,
    create,
    remove,
  };
}
