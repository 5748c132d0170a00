/*
 * Runs the recovery of uncertain writes for the current session and publishes its state to a
 * store. `KnowledgeRecoverySync` starts one recovery for each pair of user id and token, and stops
 * it when either changes. Snapshots flow from the runner through `publish` into the store,
 * together with the actions bound to that session. Before the first snapshot and after a stop, the
 * store holds `IDLE`, whose actions reject.
 */
import { useEffect } from 'react';
import { create } from 'zustand';
import { demand } from '#shared/knowledge/checks';
import type { ManagementReceipt } from '#shared/knowledge/management/journal';
import {
  emptyKnowledgeRecovery,
  KnowledgeRecoveryRunner,
  type KnowledgeRecoverySnapshot,
  stoppedBy,
} from '#shared/knowledge/management/recovery-runner';
import { onServerBack } from '../../frame/root/server-reach';
import { useAuthStore } from '../../frame/session/auth-store';
import { pageClock } from '../../frame/time/page-clock';
import { createKnowledgeManagementClient } from '../management/client';

interface RecoveryActions {
  refresh(): Promise<void>;
  forget(receipt: ManagementReceipt): Promise<void>;
}

interface KnowledgeRecoveryStore extends RecoveryActions {
  /** Nobody while nothing runs. */
  ownerId: string | null;
  snapshot: KnowledgeRecoverySnapshot;
}

const refuse = () => Promise.reject(new Error('KNOWLEDGE_SCOPE_CHANGED'));
const IDLE: KnowledgeRecoveryStore = {
  ownerId: null,
  snapshot: emptyKnowledgeRecovery,
  refresh: refuse,
  forget: refuse,
};

/** What this window knows of the writes whose outcome isn't known. */
export const useKnowledgeRecoveryStore = create<KnowledgeRecoveryStore>()(() => IDLE);

/** For after a dialog that may have written something. The panel tells of what goes wrong. */
export function recheckSubmissions(): void {
  useKnowledgeRecoveryStore
    .getState()
    .refresh()
    .catch(() => {});
}

/** Gives each sign-in, and each of its tokens, a recovery of its own. */
export function KnowledgeRecoverySync(): null {
  const userId = useAuthStore(({ isLoggedIn, user }) => isLoggedIn && user?.id);
  const token = useAuthStore((session) => session.token);
  useEffect(
    () => (userId && token ? startKnowledgeRecovery(userId, token) : undefined),
    [userId, token],
  );
  return null;
}

function startKnowledgeRecovery(ownerId: string, token: string): () => void {
  let runner: KnowledgeRecoveryRunner | undefined;
  let isLive = true;

  // Compares the session at the moment of the call, since the token may have changed before React
  // runs the effect's cleanup. A mismatch stops this recovery for good.
  function isWanted(): boolean {
    const session = useAuthStore.getState();
    if (session.user?.id !== ownerId || session.token !== token) stop();
    return isLive;
  }

  function stop(): void {
    // A second call does nothing, so a late one can't overwrite the state that a following
    // recovery has published.
    if (!isLive) return;
    // Comes before `dispose`, so a snapshot published during the teardown is dropped by
    // `isWanted`.
    isLive = false;
    endCatchingUp();
    runner?.dispose();
    useKnowledgeRecoveryStore.setState(IDLE);
  }

  function publish(snapshot: KnowledgeRecoverySnapshot): void {
    if (isWanted()) useKnowledgeRecoveryStore.setState({ ownerId, snapshot, ...actions });
  }

  const actions: RecoveryActions = {
    async refresh() {
      demand(isWanted(), 'KNOWLEDGE_SCOPE_CHANGED');
      try {
        // Created at the first refresh and then reused. If the construction throws, `runner` stays
        // unset, the failure is published as a snapshot, and the next refresh tries again.
        runner ??= new KnowledgeRecoveryRunner({
          client: createKnowledgeManagementClient(ownerId, stop),
          clock: pageClock,
          onChange: publish,
        });
      } catch (failure) {
        return publish(stoppedBy(failure));
      }
      await runner.run();
    },
    async forget(receipt) {
      demand(isWanted(), 'KNOWLEDGE_SCOPE_CHANGED');
      // Without a runner there is nothing to forget from, for instance when its construction
      // failed.
      demand(runner, 'KNOWLEDGE_RECOVERY_BUSY');
      runner.forget(receipt);
    },
  };

  const refresh = (): void =>
    void actions.refresh().catch(() => {
      // The session has changed already, and its own recovery follows.
    });
  // Repeats the check only if the last one stopped at a failed request. Other errors wait for a
  // refresh from elsewhere.
  const endCatchingUp = onServerBack(() => {
    if (useKnowledgeRecoveryStore.getState().snapshot.error === 'REQUEST_FAILED') refresh();
  });
  // Has to follow the assignment of `endCatchingUp`: `refresh` may call `stop` at once, and that
  // reads the constant.
  refresh();
  return stop;
}
