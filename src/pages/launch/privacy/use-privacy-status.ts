import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import type { PrivacyStatus } from '#shared/privacy/privacy-status';
import { every, sleep } from '#shared/time/clock';
import { core, tryCore } from '../../frame/bridge';
import { useOnWindowFocus } from '../../frame/hooks/use-on-window-focus';
import { pageClock } from '../../frame/time/page-clock';

/** Nobody tells us of a permission that was changed in the system's settings. */
const PRIVACY_REFRESH_MS = 30_000;
/** The core announces a preference before the system has taken it over. */
const PREFERENCE_SETTLE_MS = 50;

/** The privacy status, kept fresh; nothing before the first answer. A failed read keeps the last. */
export function usePrivacyStatus() {
  const [status, setStatus] = useState<PrivacyStatus>();
  const refresh = useCallback(async () => {
    const read = await tryCore('privacy:status');
    if (read) setStatus(read);
  }, []);

  useEffect(() => {
    void refresh();
    return every(pageClock, PRIVACY_REFRESH_MS, refresh);
  }, [refresh]);
  useOnPrivacyNews(refresh);
  return { status, refresh };
}

/** Runs at the moments when the status is likely to be another. */
export function useOnPrivacyNews(run: () => void): void {
  useOnWindowFocus(run);
  const onNews = useEffectEvent(run);
  useEffect(() => {
    let isListening = true;
    const end = core().on('prefs:patch', async () => {
      await sleep(pageClock, PREFERENCE_SETTLE_MS);
      if (isListening) onNews();
    });
    return () => {
      isListening = false;
      end();
    };
  }, []);
}
