import { useEffect, useEffectEvent } from 'react';
import { every } from '#shared/time/clock';
import { pageClock } from '../../frame/time/page-clock';
import { isWindowHidden } from '../../frame/window-visibility';

const REFRESH_MS = 30_000;

/** Reads at once, now and then, and whenever the user comes back; never while the page is hidden. */
export function useFreshWhileVisible(refresh: () => unknown, onHidden?: () => void): void {
  const look = useEffectEvent(() => (isWindowHidden() ? onHidden?.() : refresh()));
  const read = useEffectEvent(refresh);
  useEffect(() => {
    const onChange = () => look();
    read();
    const stopLooking = every(pageClock, REFRESH_MS, onChange);
    window.addEventListener('focus', onChange);
    document.addEventListener('visibilitychange', onChange);
    return () => {
      stopLooking();
      window.removeEventListener('focus', onChange);
      document.removeEventListener('visibilitychange', onChange);
    };
  }, []);
}
