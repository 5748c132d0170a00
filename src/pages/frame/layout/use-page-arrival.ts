import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';

/**
 * Gives the ref for the column in which the pages scroll. Each new page begins at its top, and with
 * nothing marked: what was marked before would grow over it, and its buttons take no focus. If the
 * focused element vanished with the old page or the login form, the column takes the focus, so that
 * the keyboard goes on from there.
 */
export function usePageArrival(path: string): RefObject<HTMLElement | null> {
  const column = useRef<HTMLElement>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the path says when a page goes.
  useLayoutEffect(
    // This runs when the old page goes, so that the new one can still scroll to a part of its own.
    () => () => {
      if (column.current) column.current.scrollTop = 0;
      getSelection()?.removeAllRanges();
    },
    [path],
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: the path says when a page comes.
  useEffect(() => {
    if (document.activeElement === document.body) column.current?.focus({ preventScroll: true });
  }, [path]);

  return column;
}
