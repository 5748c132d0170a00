import { useSyncExternalStore } from 'react';

/** False while another window is in front of this one. */
export function useWindowFocused(): boolean {
  return useSyncExternalStore(followFocus, () => document.hasFocus());
}

function followFocus(onChange: () => void): () => void {
  window.addEventListener('focus', onChange);
  window.addEventListener('blur', onChange);
  return () => {
    window.removeEventListener('focus', onChange);
    window.removeEventListener('blur', onChange);
  };
}
