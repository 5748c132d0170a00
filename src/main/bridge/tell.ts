import { BrowserWindow } from 'electron';
import type { EventArgs, EventName } from '#shared/bridge/app-bridge';

/**
 * Tells a window's page that something happened. A page that is gone or going can't be told,
 * which is no failure of the one who tells: the result says whether the event was sent.
 */
export function tell<N extends EventName>(
  window: BrowserWindow | undefined,
  name: N,
  ...args: EventArgs<N>
): boolean {
  if (!window || window.isDestroyed()) return false;
  try {
    window.webContents.send(name, ...args);
    return true;
  } catch {
    return false;
  }
}

/** Tells every open window. */
export function tellAll<N extends EventName>(name: N, ...args: EventArgs<N>): void {
  for (const window of BrowserWindow.getAllWindows()) tell(window, name, ...args);
}
