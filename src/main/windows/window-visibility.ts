import type { BrowserWindow } from 'electron';
import { tell } from '../bridge/tell';

export function isOnScreen(window: BrowserWindow | undefined): boolean {
  return window?.isVisible() === true && !window.isMinimized();
}

/** For a window that comes unasked: on macOS a minimized one stays behind another program. */
export function bringBack(window: BrowserWindow): void {
  if (window.isMinimized()) window.restore();
  if (!window.isVisible()) window.show();
  window.focus();
}

/** For whoever asks for the window: it comes in front of everything else. */
export function bringForward(window: BrowserWindow): void {
  bringBack(window);
  // There, the focus alone leaves the whole application behind the one in front.
  if (process.platform === 'darwin') window.show();
}

/** For whoever asks for the window while the keyboard stays where it is. */
export function showInFront(window: BrowserWindow): void {
  window.showInactive();
  // There, a window comes back to where it was, which may be behind the others.
  if (process.platform === 'win32') window.moveTop();
}

/** A page whose timers are never slowed down takes itself for visible, wherever its window is. */
export function tellPageItsVisibility(window: BrowserWindow): void {
  const changed = (): void => {
    if (!window.isDestroyed()) tell(window, 'app:on-screen-changed', isOnScreen(window));
  };
  window.on('show', changed).on('hide', changed).on('minimize', changed).on('restore', changed);
}
