/*
 * Reads the browser's own flag, and draws anew when its online or offline event fires. True
 * doesn't mean that the server can be reached.
 */
import { useSyncExternalStore } from 'react';

/** Whether this computer has a network at all. */
export function useOnline(): boolean {
  return useSyncExternalStore(followNetwork, () => navigator.onLine);
}

function followNetwork(onChange: () => void): () => void {
  window.addEventListener('online', onChange);
  window.addEventListener('offline', onChange);
  return () => {
    window.removeEventListener('online', onChange);
    window.removeEventListener('offline', onChange);
  };
}
