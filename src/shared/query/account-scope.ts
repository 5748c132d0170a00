import type { PageStorage } from '#shared/base/page-storage';
import { syncAccountScope } from '#shared/remote-config/persisted';

interface AccountScopeDeps {
  userId(): string | null;
  apiBase(): string;
  storage: PageStorage;
  /** Follows the session; gives the end. */
  subscribe(onChange: () => void): () => void;
  /** Holds what the server has told about the account so far. */
  client: { cancelQueries(): unknown; clear(): void };
  onAccountChanged?(userId: string | null): void;
}

/** Forgets all server data as soon as another user or another server is current. */
export function installAccountScope(deps: AccountScopeDeps): () => void {
  let userId = deps.userId();
  let apiBase = deps.apiBase();
  syncAccountScope(deps.storage, apiBase, userId);

  return deps.subscribe(() => {
    if (userId === deps.userId() && apiBase === deps.apiBase()) return;
    userId = deps.userId();
    apiBase = deps.apiBase();
    // A read that is still on its way would otherwise fill the empty cache with the old user's data.
    deps.client.cancelQueries();
    deps.client.clear();
    syncAccountScope(deps.storage, apiBase, userId);
    deps.onAccountChanged?.(userId);
  });
}
