import type { TrayBalloon } from './main-window-lifecycle';

/** An empty or missing version counts as none. */
export interface TrayUpdateHint {
  suggestedVersion?: string;
  forcedVersion?: string;
}

/** Makes the icon; when it is there already, brings its menu up to date. */
export function createTray(): void {}

export function isTrayAlive(): boolean {
  return false;
}

export function destroyTray(): void {}

export function refreshTrayMenu(): void {}

/**
 * Offers an update in the menu. `open` is what the entry does: restart and install on macOS,
 * where the user is asked first while an interview runs; lead to the download elsewhere.
 */
export function setTrayUpdateAvailable(_hint: TrayUpdateHint, _open: () => void): void {}

export function showCloseToTrayBalloon(_balloon: TrayBalloon): boolean {
  return false;
}
