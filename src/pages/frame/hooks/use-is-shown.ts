import { useCallback, useLayoutEffect, useRef } from 'react';

/** For work that may outlast a dialog: says whether this one is still there, and open. */
export function useIsShown(open: boolean): () => boolean {
  const isShown = useRef(open);
  useLayoutEffect(() => {
    isShown.current = open;
    return () => {
      isShown.current = false;
    };
  }, [open]);
  return useCallback(() => isShown.current, []);
}
