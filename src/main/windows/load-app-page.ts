import { app, type BrowserWindow, shell, type WebPreferences } from 'electron';
import { parseUrl } from '#shared/base/parse-url';
import { DEV_ORIGIN } from '#shared/deployment-settings';
import { PRELOAD_PATH } from '../config/app-paths';
import { entryPagePath } from '../config/entry-page';

/** What every window of ours grants its page: the bridge, and nothing else of the system. */
export const APP_PAGE_PREFERENCES: Readonly<WebPreferences> = {
  preload: PRELOAD_PATH,
  contextIsolation: true,
  nodeIntegration: false,
  sandbox: true,
  spellcheck: false,
  // A hidden window goes on saving rounds, renewing the session and hearing.
  backgroundThrottling: false,
};

/** Shows our page in a window, at a route such as `/floating?bg=window`. */
export function loadAppPage(window: BrowserWindow, hashRoute: string): void {
  const loaded = app.isPackaged
    ? window.loadFile(entryPagePath(), { hash: hashRoute })
    : window.loadURL(`${DEV_ORIGIN}/#${hashRoute}`);
  loaded.catch((error) => {
    if (!window.isDestroyed()) console.error(`[window] page ${hashRoute} failed to load`, error);
  });
}

/** A link that asks for a new window leads to the user's browser; our pages open no windows. */
export function openNewWindowsInBrowser(window: BrowserWindow): void {
  window.webContents.setWindowOpenHandler(({ url }) => {
    const address = parseUrl(url);
    if (address?.protocol === 'http:' || address?.protocol === 'https:') {
      shell.openExternal(address.href).catch(() => {});
    }
    return { action: 'deny' };
  });
}
