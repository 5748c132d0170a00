import type { BrowserWindow } from 'electron';
import type { EventArgs, EventName } from '#shared/bridge/app-bridge';
import { tell } from '../bridge/tell';

/** Whether the window's page is there and far enough to answer a person. */
export function isPageReady(window: BrowserWindow | undefined): window is BrowserWindow {
  if (!window || window.isDestroyed()) return false;
  const page = window.webContents;
  return !page.isDestroyed() && !page.isCrashed() && !page.isLoadingMainFrame();
}

/** Asks the user something in the window: it has to be seen, and to have the keyboard. */
export function tellInFront<N extends EventName>(
  window: BrowserWindow,
  name: N,
  ...args: EventArgs<N>
): boolean {
  if (!window.isVisible()) window.show();
  window.focus();
  return tell(window, name, ...args);
}
