import { app, powerMonitor } from 'electron';
import { isAppQuitting, markAppQuitting } from '../activity/quitting';
import { getMainWindow } from '../bridge/open-windows';
import { showOrCreateMainWindow } from '../main-window/main-window';
import { holdsUnsavedForm } from '../quit/last-saves';
import { mayQuitWithForm } from '../quit/quit';
import { isTrayAlive } from '../tray/tray';
import type { Departure } from './departure';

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
    if (isAppQuitting() || !holdsUnsavedForm()) leave();
    else void mayQuitWithForm().then((may) => may && leave());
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
 * quit, and says so only to windows; macOS asks for a quit, but doesn't wait for a slow one.
 */
export function onSystemSessionEnd(keep: () => void): void {
  const end = (): void => {
    // Nobody is there to answer a question any more.
    markAppQuitting();
    keep();
  };
  powerMonitor.on('shutdown', end);
  app.on('browser-window-created', (_event, window) => window.on('session-end', end));
}
