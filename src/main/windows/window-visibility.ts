import type { BrowserWindow } from 'electron';
import { tell } from '../bridge/tell';

export function isOnScreen(window: BrowserWindow | undefined): boolean {
  return window?.isVisible() === true && !window.isMinimized();
}

export function bringForward(window: BrowserWindow): void {
  if (window.isMinimized()) window.restore();
  if (!window.isVisible()) window.show();
  window.focus();
}

/** A page whose timers are never slowed down takes itself for visible, wherever its window is. */
export function tellPageItsVisibility(window: BrowserWindow): void {
  const changed = (): void => {
    if (!window.isDestroyed()) tell(window, 'app:on-screen-changed', isOnScreen(window));
  };
  window.on('show', changed).on('hide', changed).on('minimize', changed).on('restore', changed);
}
