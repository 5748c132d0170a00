import { core, tryCore } from '../bridge';
import { router } from '../routes/router';
import { hasPage } from '../routes/routes';
import { useAuthStore } from '../session/auth-store';

/**
 * Goes where the core wants the main window to be. The core speaks as soon as the page has loaded,
 * so this has to listen before that; what it hears waits until the session is known.
 */
export function startNavigationRequestListener(sessionKnown: Promise<unknown>): () => void {
  return core().on('app:navigate', async (path) => {
    await sessionKnown;
    if (typeof path === 'string') follow(path);
  });
}

function follow(path: string): void {
  const { token } = useAuthStore.getState();
  if (path === '/login' || (token && hasPage(path))) void router.navigate(path);
  // About is the one thing that the system can show in our place.
  else if (!token || path === '/about') void tryCore('app:about-panel');
}
