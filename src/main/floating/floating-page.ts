import type { BrowserWindow } from 'electron';
import type { EventArgs, EventName } from '#shared/bridge/app-bridge';
import type { Clock } from '#shared/time/clock';
import { tell } from '../bridge/tell';
import { Revivals } from '../windows/revivals';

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

/** Gives false when the page fails to load, its window closes, or the time runs out. */
export function whenPageLoaded(
  window: BrowserWindow,
  clock: Clock,
  limitMs: number,
): Promise<boolean> {
  if (window.isDestroyed()) return Promise.resolve(false);
  const page = window.webContents;
  if (isPageReady(window)) return Promise.resolve(true);
  return new Promise((resolve) => {
    const loaded = () => finish(true);
    const failed = () => finish(false);
    const patience = clock.setTimeout(failed, limitMs);
    page.once('did-finish-load', loaded);
    page.once('did-fail-load', failed);
    page.once('destroyed', failed);

    function finish(hasLoaded: boolean): void {
      clock.clearTimeout(patience);
      page.removeListener('did-finish-load', loaded);
      page.removeListener('did-fail-load', failed);
      page.removeListener('destroyed', failed);
      resolve(hasLoaded);
    }
  });
}

/**
 * Loads the page again when its process has died, without asking: the person is in the middle of a
 * conversation, and a dialog would show on a shared screen. A hopeless window is closed.
 */
export function reviveDeadPage(window: BrowserWindow, clock: Clock): void {
  const revivals = new Revivals();
  window.webContents.on('render-process-gone', () => {
    const isWorthwhile = revivals.isWorthwhile(clock.now());
    // Not from within this event: the shell is still clearing up after the process.
    clock.setTimeout(() => {
      if (window.isDestroyed()) return;
      if (isWorthwhile) window.webContents.reload();
      else window.close();
    }, 0);
  });
}
