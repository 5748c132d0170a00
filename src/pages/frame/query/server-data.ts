import type { Query, QueryFilters } from '@tanstack/react-query';
import { isRefusal } from '#shared/api/failure';
import { clearPendingTailor } from '#shared/jobs/pending-tailor';
import { installAccountScope } from '#shared/query/account-scope';
import { QK } from '#shared/query/keys';
import { api } from '../api/api';
import { restoreRemoteConfig, useRemoteConfigStore } from '../remote-config/remote-config-store';
import { onServerBack } from '../root/server-reach';
import { useAuthStore } from '../session/auth-store';
import { pageClock } from '../time/page-clock';
import { isWindowHidden } from '../window-visibility';
import { createDesktopQueryClient, queryClient } from './query-client';

/** Who opens the window after longer than this wants to see how things are now. */
const OLD_AT_RETURN_MS = 300_000;

/**
 * Brings up what the main window keeps of the server's data, and keeps it to the signed-in user.
 * To be called once the server's address and the session are known: what is stored belongs to both,
 * and would be thrown away as somebody else's before.
 */
export function startServerData(): () => void {
  restoreRemoteConfig();
  const endCatchingUp = onServerBack((wasSilent) => void readWhatIsMissing(wasSilent));
  document.addEventListener('visibilitychange', catchUp);
  const endScope = installAccountScope({
    userId: () => useAuthStore.getState().user?.id ?? null,
    apiBase: () => api.getBaseURL(),
    storage: localStorage,
    subscribe: useAuthStore.subscribe,
    client: queryClient,
    onAccountChanged() {
      useRemoteConfigStore.getState().resetAccount();
      clearPendingTailor(sessionStorage);
    },
  });
  return () => {
    endScope();
    document.removeEventListener('visibilitychange', catchUp);
    endCatchingUp();
  };
}

/**
 * Reads again what the pages on screen couldn't get, unless the server has refused it. A hidden window
 * does so once it is seen, but for what reminders depend on.
 */
async function readWhatIsMissing(wasSilent: boolean): Promise<void> {
  const needed: QueryFilters = {
    type: 'active',
    ...(isWindowHidden() && { queryKey: QK.jobTargetCapabilities }),
  };
  // A first read that began while the server was silent may hang for long yet, and would be joined.
  if (wasSilent) {
    await queryClient.cancelQueries({
      ...needed,
      predicate: ({ state }) => state.data === undefined,
    });
  }
  const failed = queryClient.getQueryCache().findAll({
    ...needed,
    fetchStatus: 'idle',
    predicate: isMissing,
  });
  for (const query of failed) void readQuietly(query);
  await queryClient.refetchQueries(
    { ...needed, predicate: ({ state }) => state.status === 'pending' },
    { cancelRefetch: false },
  );
}

/**
 * Leaves on the page that it failed until there is something better: with each try that fails too,
 * the page would otherwise flicker, and take its retry from under the cursor.
 */
async function readQuietly(query: Query): Promise<void> {
  const { state, options, queryKey } = query;
  const aside = createDesktopQueryClient();
  try {
    const data = await aside.fetchQuery({ ...options, queryKey });
    // Whatever has happened to it meanwhile is newer.
    if (query.state === state) query.setData(data);
  } catch {
    // The page says so already.
  } finally {
    aside.clear();
  }
}

function catchUp(): void {
  if (isWindowHidden()) return;
  void readWhatIsMissing(false);
  void queryClient.refetchQueries({
    type: 'active',
    stale: true,
    predicate: (query) =>
      !isMissing(query) && pageClock.now() - query.state.dataUpdatedAt > OLD_AT_RETURN_MS,
  });
}

const isMissing = ({ state }: Query): boolean =>
  state.status === 'error' && !isRefusal(state.error);
