import { globalShortcut, type WebContents } from 'electron';

/**
 * A global shortcut never reaches a page as a key. While somebody types a new one, ours stand back,
 * or those in use could neither be typed nor pressed without doing their work.
 */

/** The pages that listen for a combination, each with the end of our watch over it. */
const listening = new Map<WebContents, () => void>();

export function setListeningForShortcut(page: WebContents, isListening: boolean): void {
  listening.get(page)?.();
  listening.delete(page);
  if (isListening) listening.set(page, watchForItsEnd(page));
  globalShortcut.setSuspended(listening.size > 0);
}

/** The system refuses every new shortcut while they are suspended, as if somebody else held it. */
export function whileAwake<Result>(register: () => Result): Result {
  if (listening.size === 0) return register();
  globalShortcut.setSuspended(false);
  try {
    return register();
  } finally {
    globalShortcut.setSuspended(true);
  }
}

/** A page that is closed, crashes or loads anew can't say that it listens no longer. */
function watchForItsEnd(page: WebContents): () => void {
  const gone = (): void => setListeningForShortcut(page, false);
  page.on('destroyed', gone).on('render-process-gone', gone).on('did-start-loading', gone);
  return () => {
    page.off('destroyed', gone).off('render-process-gone', gone).off('did-start-loading', gone);
  };
}
