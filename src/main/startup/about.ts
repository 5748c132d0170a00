import { app } from 'electron';
import { APP_ID } from '#shared/deployment-settings';
import { APP_DISPLAY_NAME } from '#shared/text/app-display-name';
import { getMainWindow } from '../bridge/open-windows';
import { appConfig } from '../config/load-config';
import { openMainRoute } from '../main-window/main-window';

/** macOS has an About panel of its own, which knows none of this by itself in development. */
export function describeAboutPanel(): void {
  if (process.platform !== 'darwin') return;
  app.setAboutPanelOptions({
    applicationName: APP_DISPLAY_NAME,
    applicationVersion: appConfig.version,
    copyright: `© ${APP_DISPLAY_NAME}`,
  });
}

/** Windows knows the installer's shortcuts by this id, and would take the windows for another program's. */
export function nameInTaskbar(): void {
  if (process.platform === 'win32' && app.isPackaged) app.setAppUserModelId(APP_ID);
}

/** The product's own About page, or the system's panel while there is no window to show it in. */
export function showAbout(): void {
  if (getMainWindow()) openMainRoute('/about');
  else app.showAboutPanel();
}
