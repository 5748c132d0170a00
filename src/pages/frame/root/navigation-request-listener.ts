import type { DataRouter } from 'react-router-dom';
import { core, tryCore } from '../bridge';
import { type AreaRoute, hasPage } from '../routes/areas';
import { useAuthStore } from '../session/auth-store';

/**
 * Goes where the core wants the main window to be. The core speaks as soon as the page has loaded,
 * so this has to listen before that; what it hears waits until the session is known.
 */
export function startNavigationRequestListener(
  router: Pick<DataRouter, 'navigate'>,
  routes: readonly AreaRoute[],
  sessionKnown: Promise<unknown>,
): () => void {
  return core().on('app:navigate', async (path) => {
    await sessionKnown;
    if (typeof path !== 'string') return;
    const { token } = useAuthStore.getState();
    if (path === '/login' || (token && hasPage(routes, path))) void router.navigate(path);
    // About is the one thing that the system can show in our place.
    else if (!token || path === '/about') void tryCore('app:about-panel');
  });
}
