import { type BrowserWindow, screen } from 'electron';
import { ensureVisible } from './window-placement';

/** Calls the listener for as long as the window is there. */
export function onDisplayChange(window: BrowserWindow, listener: () => void): void {
  screen.on('display-removed', listener).on('display-metrics-changed', listener);
  window.once('closed', () => {
    screen.off('display-removed', listener).off('display-metrics-changed', listener);
  });
}

/** Brings a window back when the display that showed it goes away or changes its size. */
export function keepInReach(window: BrowserWindow): void {
  const bringBack = (): void => {
    // The system itself places a window in these states.
    if (window.isMinimized() || window.isMaximized() || window.isFullScreen()) return;
    const bounds = ensureVisible(window.getBounds(), screen.getAllDisplays());
    if (bounds) window.setBounds(bounds);
  };
  onDisplayChange(window, bringBack);
  // Its display may have gone while it was minimized.
  window.on('restore', bringBack);
}
