import type { WebContents } from 'electron';

/**
 * Tells when a page is closed, crashes or loads anew. Gives the end of the watch.
 *
 * The shell's `did-start-loading` won't do: it also comes with every change of route.
 */
export function onPageGone(page: WebContents, listener: () => void): () => void {
  const navigates = (to: { isMainFrame: boolean; isSameDocument: boolean }): void => {
    if (to.isMainFrame && !to.isSameDocument) listener();
  };
  page.on('destroyed', listener).on('render-process-gone', listener);
  page.on('did-start-navigation', navigates);
  return () => {
    page.off('destroyed', listener).off('render-process-gone', listener);
    page.off('did-start-navigation', navigates);
  };
}
