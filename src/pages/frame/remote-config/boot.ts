import {
  BOOT_MAX_ATTEMPTS,
  BOOT_MAX_WAIT_MS,
  BOOT_RETRY_GAP_MS,
  bootNeedsWait,
} from '#shared/remote-config/boot';
import { type Clock, sleep } from '#shared/time/clock';
import { useAuthStore } from '../session/auth-store';
import { useRemoteConfigStore } from './remote-config-store';

/** Whether the first screen has to wait for the server. */
export function isBootWaiting(): boolean {
  const { global, account } = useRemoteConfigStore.getState();
  return bootNeedsWait({ loggedIn: useAuthStore.getState().isLoggedIn, global, account });
}

/**
 * Asks the server what the pages may offer, and says when the first screen can be drawn: once that
 * is known, or once people have waited long enough. Gives the end.
 */
export function startBoot(clock: Clock, onReady: () => void): () => void {
  let waiting = true;
  const stop = (): void => {
    waiting = false;
    clock.clearTimeout(giveUp);
  };
  const finish = (): void => {
    stop();
    onReady();
  };
  const giveUp = clock.setTimeout(finish, BOOT_MAX_WAIT_MS);

  const ask = async (): Promise<void> => {
    for (let attempt = 1; waiting; attempt++) {
      await refresh();
      if (!waiting) return;
      if (!isBootWaiting()) return finish();
      if (attempt === BOOT_MAX_ATTEMPTS) return;
      await sleep(clock, BOOT_RETRY_GAP_MS);
    }
  };
  void ask();
  return stop;
}

async function refresh(): Promise<void> {
  const { refreshGlobal, refreshAccount } = useRemoteConfigStore.getState();
  await Promise.all([refreshGlobal(), useAuthStore.getState().isLoggedIn && refreshAccount()]);
}
