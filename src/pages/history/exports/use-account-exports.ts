import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { exportUnavailable } from '#shared/history/account-export';
import { t } from '#shared/text/i18n';
import { every } from '#shared/time/clock';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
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

/** The requests of the signed-in user: those of this visit, and those that earlier ones left. */
export function useAccountExports() {
  const scope = useAsyncViewScope('account-export');
  const [rows, setRows] = useState<AccountExportRow[]>([]);
  const [ready, setReady] = useState(false);
  const [error, setError] = useState('');
  const running = useRef(new Map<string, AbortController>()).current;

  const busy = rows.some((row) => row.busy);
  const canRequest = ready && !busy && !rows.some(isOpenExportRow);

  const load = useCallback(() => {
    try {
      const receipts = getPendingAccountExports();
      setRows((shown) => [
        ...shown,
        ...receipts.filter(({ requestKey }) => !shown.some((row) => row.requestKey === requestKey)),
      ]);
      setReady(true);
      setError('');
    } catch {
      setReady(false);
      setError(t('settings.export.loadFailed'));
    }
  }, []);

  function remove({ requestKey }: AccountExportRow): void {
    setRows((shown) => shown.filter((row) => row.requestKey !== requestKey));
  }

  async function act(row: AccountExportRow, action: ExportAction): Promise<void> {
    const { requestKey } = row;
    if (running.has(requestKey)) return;
    const change = (news: Partial<AccountExportRow>): void =>
      setRows((shown) =>
        shown.map((one) => (one.requestKey === requestKey ? { ...one, ...news } : one)),
      );
    const isWanted = scope.begin(requestKey);
    const leaving = new AbortController();
    running.set(requestKey, leaving);
    // "Saved" must not stand beside the failure of a later save.
    change({ busy: true, ...(action === 'save' && { saved: false }) });
    try {
      const news = await actOnExport(row, action, leaving.signal);
      if (isWanted()) change({ ...news, error: undefined });
    } catch (failure) {
      if (!isWanted()) return;
      if (!row.jobId && exportUnavailable(failure)) {
        remove(row);
        setError(accountExportErrorText(failure));
      } else change({ error: accountExportErrorText(failure) });
    } finally {
      running.delete(requestKey);
      change({ busy: false });
    }
  }

  function create(): void {
    if (!canRequest || running.size > 0) return;
    const row = { requestKey: crypto.randomUUID(), jobId: null };
    setRows((shown) => [row, ...shown]);
    setError('');
    void act(row, 'create');
  }

  const poll = useEffectEvent(() => {
    const row = rowToPoll(rows);
    if (row && !isWindowHidden()) void act(row, 'query');
  });

  useEffect(() => {
    load();
    const endPolling = every(pageClock, ACCOUNT_EXPORT_POLL_MS, () => poll());
    return () => {
      endPolling();
      for (const action of running.values()) action.abort();
    };
  }, [load, running]);

  return { rows, ready, error, busy, canRequest, load, act, create, remove };
}
