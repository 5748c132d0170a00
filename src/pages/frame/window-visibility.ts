import { core, tryCore } from './bridge';

let isOnScreen = true;

/**
 * In place of `document.hidden`, which stays false in a window whose timers are never slowed down.
 * The document's `visibilitychange` tells of each change.
 */
export function isWindowHidden(): boolean {
  return !isOnScreen || document.hidden;
}

/** Follows the core's word on this window, until the returned end is called. */
export function startWindowVisibility(): () => void {
  let wantsAnswer = true;
  function note(now: boolean): void {
    wantsAnswer = false;
    if (now === isOnScreen) return;
    isOnScreen = now;
    // It doesn't bubble: the queries listen at the window, and would pause their retries.
    document.dispatchEvent(new Event('visibilitychange'));
  }
  const endFollowing = core().on('app:on-screen-changed', note);
  void tryCore('app:on-screen').then((now = true) => wantsAnswer && note(now));
  return () => {
    endFollowing();
    note(true);
  };
}
