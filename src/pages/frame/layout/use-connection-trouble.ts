import { useSyncExternalStore } from 'react';
import type { TextKey } from '#shared/text/i18n';
import { useServerReach } from '../root/server-reach';

/** What to tell people while the pages can't reach the server; nothing while they can. */
export function useConnectionTrouble(): TextKey | undefined {
  const isOnline = useSyncExternalStore(followNetwork, () => navigator.onLine);
  const isServerSilent = useServerReach((reach) => reach.isSilent);
  if (!isOnline) return 'layout.main.offline';
  return isServerSilent ? 'layout.main.serverSilent' : undefined;
}

function followNetwork(onChange: () => void): () => void {
  window.addEventListener('online', onChange);
  window.addEventListener('offline', onChange);
  return () => {
    window.removeEventListener('online', onChange);
    window.removeEventListener('offline', onChange);
  };
}
