import { type BrowserWindow, screen } from 'electron';
import { ensureVisible } from './window-placement';

/** Brings a window back when the display that showed it goes away or changes its size. */
export function keepInReach(window: BrowserWindow): void {
  const bringBack = () => {
    // The system itself places a window in these states.
    if (window.isMinimized() || window.isMaximized() || window.isFullScreen()) return;
    const bounds = ensureVisible(window.getBounds(), screen.getAllDisplays());
    if (bounds) window.setBounds(bounds);
  };
  screen.on('display-removed', bringBack).on('display-metrics-changed', bringBack);
  window.once('closed', () => {
    screen.off('display-removed', bringBack).off('display-metrics-changed', bringBack);
  });
}
