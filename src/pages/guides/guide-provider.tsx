/*
 * Gives the pages beneath it one environment for guides: the user, the kind of window, the
 * settings, and functions that read and write guide records in localStorage. React can't see
 * storage change, so the environment's own writes end in a bump of the revision, which builds a
 * new environment and re-renders its readers. Changes from other windows arrive as storage events
 * and lead to the same bump.
 */
import { type ReactNode, useEffect, useMemo, useReducer, useState } from 'react';
import { isAppRouteHash } from '#shared/app-route';
import { newBootId } from '#shared/base/boot-id';
import { createGuideEventBuffer } from '#shared/guides/events';
import type { GuideSurface } from '#shared/guides/registry';
import {
  loadGuideRecord,
  loadGuideSettings,
  parseGuideKey,
  readAuthUserId,
  saveGuideRecord,
  saveGuideSettings,
} from '#shared/guides/store';
import { SESSION_KEY } from '#shared/session/session-key';
import { ifInTime } from '#shared/time/clock';
import { onMac, tryCore } from '../frame/bridge';
import { useAuthStore } from '../frame/session/auth-store';
import { usePreferencesStore } from '../frame/stores/preferences-store';
import { pageClock } from '../frame/time/page-clock';
import { type GuideEnv, GuideEnvContext } from './guide-env';

const LAUNCH_ID_WAIT_MS = 1000;

/** What outlasts a provider, which is made anew when the language changes. */
const page = {
  bootId: newBootId(pageClock.now()),
  events: createGuideEventBuffer(() => pageClock.now()),
};

interface GuideProviderProps {
  surface?: GuideSurface;
  children?: ReactNode;
}

export function GuideProvider({ surface = surfaceOfWindow(), children }: GuideProviderProps) {
  const [revision, bump] = useReducer((count: number) => count + 1, 0);
  const signedInId = useAuthStore(({ user }) => user?.id ?? null);
  const [storedId, setStoredId] = useState(() => readAuthUserId(localStorage));
  // The main window takes the user from its auth store. Any other surface goes by the id kept in
  // localStorage, read again when SESSION_KEY changes.
  const userId = surface === 'main' ? signedInId : storedId;
  const shortcuts = usePreferencesStore((preferences) => preferences.shortcuts);
  const [appVersion, setAppVersion] = useState('0.0.0');
  // Null in the main window means that the id isn't known yet.
  const [launchId, setLaunchId] = useState(surface === 'main' ? null : page.bootId);

  useEffect(() => {
    void tryCore('app:version').then((version) => version && setAppVersion(version));
    if (surface !== 'main') return;
    // A falsy result gives way to the page's own id, so launchId is no longer null once this
    // resolves.
    void ifInTime(pageClock, LAUNCH_ID_WAIT_MS, tryCore('app:boot-id')).then((id) =>
      setLaunchId(id || page.bootId),
    );
  }, [surface]);

  useEffect(() => {
    // The browser sends this event to the other windows and not to the one that wrote, hence the
    // bumps after this window's own writes. A null key means that the whole storage was cleared.
    const followOtherWindows = ({ key }: StorageEvent): void => {
      if (key === SESSION_KEY) setStoredId(readAuthUserId(localStorage));
      else if (key === null || parseGuideKey(key)?.userId === userId) bump();
    };
    addEventListener('storage', followOtherWindows);
    return () => removeEventListener('storage', followOtherWindows);
  }, [userId]);

  // The revision is a dependency so that a bump loads the settings again and gives the context a
  // new identity.
  const env = useMemo((): GuideEnv => {
    const storage = localStorage;
    const isMac = onMac();
    return {
      ...page,
      userId,
      surface,
      isMac,
      appVersion,
      launchId,
      storage,
      revision,
      bump,
      platform: isMac ? 'mac' : 'win',
      settings: loadGuideSettings(storage, userId),
      copy: { isMac, shortcuts },
      setPausedAll(pausedAll) {
        saveGuideSettings(storage, userId, { pausedAll });
        bump();
      },
      readRecord: (guideId) => loadGuideRecord(storage, userId, guideId),
      writeRecord(guideId, record) {
        saveGuideRecord(storage, userId, guideId, record);
        bump();
      },
    };
  }, [userId, surface, appVersion, launchId, revision, shortcuts]);

  return <GuideEnvContext value={env}>{children}</GuideEnvContext>;
}

function surfaceOfWindow(): GuideSurface {
  return isAppRouteHash(location.hash) ? 'main' : 'floating';
}
