import { create } from 'zustand';
import { QK } from '#shared/query/keys';
import {
  type AccountConfig,
  type GlobalConfig,
  pickAccountConfig,
  pickGlobalConfig,
  readAccountConfig,
  readGlobalConfig,
  writeAccountConfig,
  writeGlobalConfig,
} from '#shared/remote-config/persisted';
import { api } from '../api/api';
import { queryClient } from '../query/query-client';
import { useAuthStore } from '../session/auth-store';

/** What the server lets the pages offer: to everybody, and to the signed-in user. */
interface RemoteConfigStore {
  global: GlobalConfig | undefined;
  account: AccountConfig | undefined;
  /** Never fails; what the server doesn't give stays as it was. */
  refreshGlobal(): Promise<void>;
  refreshAccount(): Promise<void>;
  /** Goes back to what is stored for the present user of the present server. */
  resetAccount(): void;
}

export const useRemoteConfigStore = create<RemoteConfigStore>()((set, get) => ({
  global: undefined,
  account: undefined,

  async refreshGlobal() {
    const providers = await readOrNothing(QK.authProviders, () => api.getAuthProviders());
    const fresh = pickGlobalConfig({ providers });
    if (!fresh) return;
    const global = { ...get().global, ...fresh };
    writeGlobalConfig(localStorage, api.getBaseURL(), global);
    set({ global });
  },

  async refreshAccount() {
    const userId = currentUserId();
    if (!userId) return;
    const jobTarget = await readOrNothing([...QK.jobTargetCapabilities, userId], () =>
      api.getJobTargetCapabilities(),
    );
    const fresh = pickAccountConfig({ jobTarget });
    if (!fresh || userId !== currentUserId()) return;
    const account = { ...get().account, ...fresh };
    writeAccountConfig(localStorage, api.getBaseURL(), userId, account);
    set({ account });
  },

  resetAccount: () =>
    set({ account: readAccountConfig(localStorage, api.getBaseURL(), currentUserId()) }),
}));

/** Takes over what the last visit stored. The server's address and the session have to be known. */
export function restoreRemoteConfig(): void {
  useRemoteConfigStore.setState({ global: readGlobalConfig(localStorage, api.getBaseURL()) });
  useRemoteConfigStore.getState().resetAccount();
}

function currentUserId(): string | null {
  return useAuthStore.getState().user?.id ?? null;
}

async function readOrNothing<Reply>(
  queryKey: readonly string[],
  queryFn: () => Promise<Reply>,
): Promise<Reply | undefined> {
  try {
    return await queryClient.fetchQuery({ queryKey, queryFn });
  } catch {
    return undefined;
  }
}
