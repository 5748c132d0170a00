/*
 * Runs the server and account checks of a launch page and keeps their rows in React state. `check`
 * starts one of the two; its callbacks replace the row of the same key and pass the outcome on to
 * the core. Both run on mount, `run` repeats the ones it is given, and the return of the server
 * quietly repeats those whose row still calls for a failure action. The quiet repeats carry
 * `isUnasked`, which holds back part of what the callbacks would do.
 */
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import {
  checkAccount,
  checkServer,
  initialPreflightChecks,
  type PreflightCheck,
  type PreflightKey,
  type PreflightOptions,
  type PreflightReport,
  preflightFailAction,
} from '#shared/launch/preflight-checks';
import { api } from '../../frame/api/api';
import { tryCore } from '../../frame/bridge';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
import { onServerBack } from '../../frame/root/server-reach';
import { useAuthStore } from '../../frame/session/auth-store';
import { pageClock } from '../../frame/time/page-clock';
import { loadProfile } from './findings';

export interface Preflight {
  rows: PreflightCheck[];
  run(...keys: PreflightKey[]): void;
}

/** Whether server and account are there, asked as soon as the page opens. */
export function usePreflight(): Preflight {
  const scope = useAsyncViewScope('preflight');
  const [rows, setRows] = useState(initialPreflightChecks);
  // The last result sent for each key. A ref will do, since nothing drawn depends on it.
  const reported = useRef<Partial<Record<PreflightKey, PreflightReport['result']>>>({});

  const check = useCallback(
    (key: PreflightKey, isUnasked = false) => {
      // Taken before the check starts, so that rows of an earlier run of this key are dropped once
      // a newer one has begun.
      const isLatest = scope.begin(key);
      const options: PreflightOptions = {
        clock: pageClock,
        onRow(row) {
          // Otherwise the retry would vanish from under the cursor each time that it fails again.
          if (!isLatest() || (isUnasked && row.status === 'checking')) return;
          setRows((all) => all.map((one) => (one.key === key ? row : one)));
        },
        onReport(report) {
          const { result } = report;
          // A failure that lasts is asked about again and again, and is still one.
          if (isUnasked && reported.current[key] === result) return;
          reported.current[key] = result;
          void tryCore('preflight:report', report);
        },
      };
      options.onRow({ key, status: 'checking' });
      if (key === 'server') void checkServer(api.healthCheck, options);
      else void checkAccount(loadProfile, useAuthStore.getState().user, options);
    },
    [scope],
  );
  const run = useCallback(
    (...keys: PreflightKey[]) => {
      for (const key of keys) check(key);
    },
    [check],
  );
  useEffect(() => run('server', 'account'), [run]);

  // Sees the rows of the latest render, though the subscription below is made once, on mount.
  const repeatFailed = useEffectEvent(() => {
    for (const row of rows) if (preflightFailAction(row)) check(row.key, true);
  });
  useEffect(() => onServerBack(() => repeatFailed()), []);
  return { rows, run };
}
