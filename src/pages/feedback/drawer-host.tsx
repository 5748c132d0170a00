import { useEffect, useState } from 'react';
import { useLocation } from 'react-router-dom';
import { tryCore } from '../frame/bridge';
import { useOnWindowFocus } from '../frame/hooks/use-on-window-focus';
import { useFeedbackDrawerStore } from './drawer-store';
import { FeedbackDrawer } from './feedback-drawer';
import { readFeedbackCapabilitiesAnew } from './use-feedback-capabilities';
import { useFeedbackEntry } from './use-feedback-entry';

/** The drawer of the main layout: it leaves the sidebar free, and any navigation closes it. */
export function FeedbackDrawerHost() {
  const drawer = useHostedDrawer(useLocation().pathname);
  return drawer && <FeedbackDrawer key={drawer.openSeq} {...drawer} besideSidebar />;
}

/** Keeps the capabilities current, and gives what the drawer needs for as long as it may show. */
export function useHostedDrawer(pathname?: string) {
  useOnWindowFocus(readFeedbackCapabilitiesAnew);
  const { enabled } = useFeedbackEntry(pathname);
  const { open, openSeq, preset, closeDrawer } = useFeedbackDrawerStore();
  const appVersion = useAppVersion(open && enabled);

  // biome-ignore lint/correctness/useExhaustiveDependencies: it ends with the page it was opened on
  useEffect(() => closeDrawer, [pathname, closeDrawer]);
  useEffect(() => {
    if (open && !enabled) closeDrawer();
  }, [open, enabled, closeDrawer]);

  return open && enabled && preset ? { openSeq, preset, appVersion } : null;
}

/** Empty until the core has named it; each showing asks again until then. */
function useAppVersion(isShown: boolean): string {
  const [appVersion, setAppVersion] = useState('');
  useEffect(() => {
    if (!isShown || appVersion) return;
    void tryCore('app:version').then((version) => {
      if (version && version !== 'unknown') setAppVersion(version);
    });
  }, [isShown, appVersion]);
  return appVersion;
}
