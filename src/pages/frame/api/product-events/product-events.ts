/*
 * Connects the event queue to the real page: its login, platform, storage, clock and the signs
 * that it may end. One queue serves all who import it.
 */
import { onMac, tryCore } from '../../bridge';
import { useAuthStore } from '../../session/auth-store';
import { pageClock } from '../../time/page-clock';
import { isWindowHidden } from '../../window-visibility';
import { api } from '../api';
import { ProductEventQueue } from './queue';

let version: Promise<string | undefined> | undefined;

/** What the people of this window do, as far as it is counted. */
export const productEvents = new ProductEventQueue({
  send: (batch) => api.sendProductEvents(batch),
  userId: () => useAuthStore.getState().user?.id ?? null,
  platform: () => (onMac() ? 'darwin' : 'win32'),
  async appVersion() {
    // Keeps the promise, not its result, so the core is asked once per page. If it gives nothing,
    // '0.0.0' stands for as long as the page lives.
    version ??= tryCore('app:version');
    return (await version) ?? '0.0.0';
  },
  beforePageEnds(run) {
    window.addEventListener('pagehide', run);
    // Also fires when the window is shown again, hence the check.
    document.addEventListener('visibilitychange', () => {
      if (isWindowHidden()) run();
    });
  },
  storage: localStorage,
  clock: pageClock,
});
