import { clearPendingTailor } from '#shared/jobs/pending-tailor';
import { installAccountScope } from '#shared/query/account-scope';
import { api } from '../api/api';
import { jobTargetCapabilityCache } from '../hooks/use-job-target-capabilities';
import { restoreRemoteConfig, useRemoteConfigStore } from '../remote-config/remote-config-store';
import { useServerReach } from '../root/server-reach';
import { useAuthStore } from '../session/auth-store';
import { queryClient } from './query-client';

/**
 * Brings up what the main window keeps of the server's data, and keeps it to the signed-in user.
 * To be called once the server's address and the session are known: what is stored belongs to both,
 * and would be thrown away as somebody else's before.
 */
export function startServerData(): () => void {
  restoreRemoteConfig();
  const endCatchingUp = useServerReach.subscribe(({ isSilent }, before) => {
    if (before.isSilent && !isSilent) readWhatIsMissing();
  });
  const endScope = installAccountScope({
    userId: () => useAuthStore.getState().user?.id ?? null,
    apiBase: () => api.getBaseURL(),
    storage: localStorage,
    subscribe: useAuthStore.subscribe,
    client: queryClient,
    onAccountChanged() {
      jobTargetCapabilityCache.clear();
      useRemoteConfigStore.getState().resetAccount();
      clearPendingTailor(sessionStorage);
    },
  });
  return () => {
    endScope();
    endCatchingUp();
  };
}

/** A read that began while the server was silent may hang for long yet, or has failed. */
function readWhatIsMissing(): void {
  void queryClient.resetQueries({ predicate: ({ state }) => state.data === undefined });
}
