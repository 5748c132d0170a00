import { app, powerMonitor } from 'electron';
import { markAppQuitting } from '../activity/quitting';
import { getMainWindow } from '../bridge/open-windows';
import { showOrCreateMainWindow } from '../main-window/main-window';
import { holdsUnsavedForm } from '../quit/last-saves';
import { mayQuitWithForm } from '../quit/quit';
import { systemClock } from '../time/system-clock';
import { isTrayAlive } from '../tray/tray';
import type { Departure } from './departure';

/** Another program may stop a shutdown. A quit that comes later than this is a person's own. */
const SHUTDOWN_MS = 60_000;

/** A click on the dock icon brings the main window back. */
export function showWindowOnActivation(): void {
  app.on('activate', () => {
    // The first activation comes with the start itself, which shows the window when it is ready.
    if (!getMainWindow()?.webContents.isLoadingMainFrame()) showOrCreateMainWindow();
  });
}

/** Every way out of the application leads through its one departure. */
export function leaveThrough(departure: Departure): void {
  const leave = (): void => {
    markAppQuitting();
    void departure.leave(Number(process.exitCode ?? 0));
  };
  app.on('before-quit', (event) => {
    event.preventDefault();
    // The dock and the task bar quit without our own questions. Who stays hasn't begun to quit.
    if (holdsUnsavedForm()) void mayQuitWithForm().then((may) => may && leave());
    else leave();
  });
  app.on('will-quit', (event) => {
    if (departure.hasBegun) return;
    event.preventDefault();
    void departure.leave();
  });
  app.on('window-all-closed', () => {
    if (process.platform !== 'darwin' && !isTrayAlive()) app.quit();
  });
}

/**
 * The person logs out of the computer or turns it off. Windows then ends the process without any
 * quit, and says so only to windows; macOS announces it, which changes nothing yet, and then asks for
 * a quit, but doesn't wait for a slow one.
 */
export function onSystemSessionEnd(keep: () => void): void {
  const end = (): void => {
    // Nobody is there to answer a question any more.
    markAppQuitting();
    keep();
  };
  let announcedAtMs = Number.NEGATIVE_INFINITY;
  powerMonitor.on('shutdown', () => {
    announcedAtMs = systemClock.now();
  });
  // Ahead of the listener that would ask about a form.
  app.prependListener('before-quit', () => {
    if (systemClock.now() - announcedAtMs > SHUTDOWN_MS) return;
    announcedAtMs = Number.NEGATIVE_INFINITY;
    end();
  });
  app.on('browser-window-created', (_event, window) => window.on('session-end', end));
}
