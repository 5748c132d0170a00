import { createRoot } from 'react-dom/client';
import { createHashRouter } from 'react-router-dom';
import { windowKindOf } from '#shared/app-route';
import { bootstrapApi } from '../api/api';
import { followQuit } from '../before-quit';
import { core } from '../bridge';
import { startServerData } from '../query/server-data';
import { type AreaRoute, type Host, loadHosts } from '../routes/areas';
import { routeTree } from '../routes/routes';
import { startSession } from '../session/auth-store';
import { startPreferences, usePreferencesStore } from '../stores/preferences-store';
import { useUpdateStore } from '../stores/update-store';
import { loadFonts } from '../theme/load-fonts';
import { pageClock } from '../time/page-clock';
import { startWindowVisibility } from '../window-visibility';
import { AppRoot } from './app-root';
import { startLaunchAuthStateReporter } from './launch-auth-state-reporter';
import { startNavigationRequestListener } from './navigation-request-listener';
import { watchServer } from './server-reach';

/** Brings a page window up. What only the core has to answer comes first, and takes a moment. */
export async function startPage(
  routes: readonly AreaRoute[],
  allHosts: readonly Host[],
): Promise<void> {
  const kind = windowKindOf(location.hash);
  const isMainWindow = kind === 'main';
  if (isMainWindow) followQuit();
  const router = createHashRouter(routeTree(routes));
  startPreferences();
  const session = startSession().catch((error: unknown) => {
    // Nobody is signed in then, and the login page still works.
    console.error('[start] the stored session can’t be opened:', error);
  });
  startNavigationRequestListener(router, routes, session);
  const { appFontFamily } = usePreferencesStore.getState().appearance;
  const fonts = isMainWindow && loadFonts(appFontFamily);
  const [hosts] = await Promise.all([loadHosts(allHosts, kind), session, bootstrapApi(), fonts]);
  if (isMainWindow || kind === 'floating') startWindowVisibility();
  if (isMainWindow) {
    // A practice ends as its user is signed out, when no layout is there to hear of it.
    core().on('practice:active', ({ active }) =>
      useUpdateStore.getState().setPracticeActive(active),
    );
    startServerData();
    startLaunchAuthStateReporter();
    watchServer(pageClock);
  }
  const root = document.getElementById('root') as HTMLElement;
  createRoot(root).render(
    <AppRoot isMainWindow={isMainWindow} router={router} areas={{ routes, hosts }} />,
  );
}
