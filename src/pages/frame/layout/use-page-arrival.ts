import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';

/**
 * For the column in which the pages scroll: each page begins at its top, and gets the focus where
 * that went away with the page before it, or with the login form.
 */
export function usePageArrival(path: string): RefObject<HTMLElement | null> {
  const column = useRef<HTMLElement>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the path says when a page goes.
  useLayoutEffect(
    // As the old page goes, so that the new one can still scroll to a part of its own.
    () => () => {
      if (column.current) column.current.scrollTop = 0;
    },
    [path],
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: the path says when a page comes.
  useEffect(() => {
    if (document.activeElement === document.body) column.current?.focus({ preventScroll: true });
  }, [path]);

  return column;
}
