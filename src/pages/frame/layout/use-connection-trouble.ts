import type { TextKey } from '#shared/text/i18n';
import { useOnline } from '../hooks/use-online';
import { useServerReach } from '../root/server-reach';

/** What to tell people while the pages can't reach the server; nothing while they can. */
export function useConnectionTrouble(): TextKey | undefined {
  const isOnline = useOnline();
  const isServerSilent = useServerReach((reach) => reach.isSilent);
  if (!isOnline) return 'layout.main.offline';
  return isServerSilent ? 'layout.main.serverSilent' : undefined;
}
