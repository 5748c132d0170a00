/*
 * Reads the system's motion setting through a media query, and draws anew when it changes.
 */
import { useSyncExternalStore } from 'react';

const reducedMotion = (): MediaQueryList => matchMedia('(prefers-reduced-motion: reduce)');

function follow(onChange: () => void): () => void {
  // Kept for the cleanup: another `matchMedia` call would give another object, without this
  // listener.
  const query = reducedMotion();
  query.addEventListener('change', onChange);
  return () => query.removeEventListener('change', onChange);
}

/** For what moves by script; styles ask by themselves. */
export function usePrefersReducedMotion(): boolean {
  return useSyncExternalStore(follow, () => reducedMotion().matches);
}
