import { globalShortcut, type WebContents } from 'electron';
import { onPageGone } from '../windows/page-gone';

/**
 * A global shortcut never reaches a page as a key. While somebody types a new one, ours stand back,
 * or those in use could neither be typed nor pressed without doing their work.
 */

/** The pages that listen for a combination, each with the end of our watch over it. */
const listening = new Map<WebContents, () => void>();

export function setListeningForShortcut(page: WebContents, isListening: boolean): void {
  listening.get(page)?.();
  listening.delete(page);
  // A page that is gone can't say that it listens no longer.
  const gone = (): void => setListeningForShortcut(page, false);
  if (isListening) listening.set(page, onPageGone(page, gone));
  globalShortcut.setSuspended(listening.size > 0);
}

/**
 * While they are suspended, the shell refuses every new shortcut, as if somebody else held it, and gives
 * none back.
 */
export function whileAwake<Result>(change: () => Result): Result {
  if (listening.size === 0) return change();
  globalShortcut.setSuspended(false);
  try {
    return change();
  } finally {
    globalShortcut.setSuspended(true);
  }
}
