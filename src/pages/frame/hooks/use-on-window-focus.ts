import { useEffect, useEffectEvent } from 'react';

/** Runs whenever people come back to this window, maybe from having changed something elsewhere. */
export function useOnWindowFocus(run: () => void): void {
  const onFocus = useEffectEvent(run);
  useEffect(() => {
    const listener = (): void => onFocus();
    window.addEventListener('focus', listener);
    return () => window.removeEventListener('focus', listener);
  }, []);
}
