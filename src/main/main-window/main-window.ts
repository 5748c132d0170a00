/*
 * Creates the application's main window, brings it forward, sends its page to a route and decides
 * what closing it means. Tray, navigation and other callers go through `showOrCreateMainWindow`,
 * which reuses the window noted in `open-windows` or builds a new one. During creation the window
 * is noted first, then the listeners are attached, and only then is the page loaded. Closing may
 * let the window go, start quitting or just hide it, and theme changes recolour its background for
 * as long as it exists.
 */
import { app, BrowserWindow, nativeTheme } from 'electron';
import type { EventArgs, EventName } from '#shared/bridge/app-bridge';
import type { ThemeMode } from '#shared/prefs/theme-mode';
import { mainWindowBackground, mainWindowTheme } from '#shared/prefs/window-theme';
import { APP_DISPLAY_NAME } from '#shared/text/app-display-name';
import { signalMainWindowPutAway } from '../activity/put-away-signal';
import { isAppQuitting } from '../activity/quitting';
import { getMainWindow, noteMainWindow } from '../bridge/open-windows';
import { tell } from '../bridge/tell';
import { DEV_APP_ICON_PATH } from '../config/app-paths';
import { uiV5Build } from '../config/ui-v5-build';
import { watchScreenRelaunchHint } from '../permissions/permission-ipc';
import { getPrefs } from '../prefs/prefs-bridge';
import { applyContentProtection } from '../privacy/content-protection';
import { requestQuit } from '../quit/quit';
import { watchWindowForStorageBackup } from '../storage-backup/index';
import { createTray, isTrayAlive, showCloseToTrayBalloon } from '../tray/tray';
import { mainWindowCloseAction } from '../windows/close-policy';
import { hardenWindow } from '../windows/harden-window';
import { keepInReach } from '../windows/keep-in-reach';
import {
  APP_PAGE_PREFERENCES,
  loadAppPage,
  openNewWindowsInBrowser,
} from '../windows/load-app-page';
import { bringForward, tellPageItsVisibility } from '../windows/window-visibility';
import { setupErrorHandlers } from './error-handler';
import { hideMainWindow, maybeShowCloseToTrayNotice } from './put-away';

/** The window that hosts every page but those of the small windows. There is one at most. */
export function createMainWindow({ hidden = false }: { hidden?: boolean } = {}): void {
  // Returns without a word when nothing may be created, so a caller that needs the window has to
  // ask `getMainWindow` afterwards, as `tellMainWindowInFront` does.
  if (isAppQuitting() || getMainWindow()) return;
  const { platform } = process;
  const theme = currentTheme();
  // Stays invisible until "ready-to-show", so that no empty frame appears. The background colour
  // already fits the theme for the time before the page draws. Spreading `false`, as in a packaged
  // application, adds no `icon` at all.
  const window = new BrowserWindow({
    width: 1200,
    height: 800,
    minWidth: 900,
    minHeight: 600,
    title: APP_DISPLAY_NAME,
    show: false,
    backgroundColor: mainWindowBackground(theme, uiV5Build()),
    webPreferences: {
      ...APP_PAGE_PREFERENCES,
      autoplayPolicy: 'no-user-gesture-required',
    },
    ...(platform === 'darwin'
      ? { titleBarStyle: 'hiddenInset', trafficLightPosition: { x: 12, y: 12 } }
      : { frame: false }),
    ...(!app.isPackaged && { icon: DEV_APP_ICON_PATH }),
  });
  noteMainWindow(window);
  // Frees the place again. If the closed window stayed noted, the check at the top would keep a
  // new one from being created.
  window.once('closed', () => noteMainWindow(undefined));

  applyContentProtection(window);
  watchWindowForStorageBackup(window);
  // A preference that was never set counts as off here, whereas `keepInTray` in `handleClose`
  // counts as on unless it is `false`.
  if (getPrefs().app.mainAlwaysOnTop === true) window.setAlwaysOnTop(true);
  hardenWindow(window);
  openNewWindowsInBrowser(window);
  // Has to come before the window is first shown: it listens for one "show" event to learn whether
  // the window was ever on screen.
  setupErrorHandlers(window);
  watchScreenRelaunchHint(window);
  followSystemTheme(window);
  keepInReach(window);
  tellPageItsVisibility(window);
  handleClose(window, platform);
  // Started in the background, the window exists with its page loaded but stays hidden until
  // something such as the tray brings it forward.
  window.once('ready-to-show', () => {
    if (hidden) console.info('[auto-launch] 开机自启：后台启动，不弹主窗口');
    else window.show();
  });
  createTray({
    showMain: showOrCreateMainWindow,
    openPrivacy: () => openMainRoute('/settings?section=privacy'),
  });

  // Comes after the listeners above, so that they are in place for whatever the first load brings.
  // The page gets the same `theme` value that chose the background.
  loadAppPage(window, `/?theme=${theme}`);
  if (!app.isPackaged) showDevelopmentAids(window);
}

export function showOrCreateMainWindow(): void {
  const window = getMainWindow();
  if (window) bringForward(window);
  else createMainWindow();
}

/** Brings the main window forward at a route of its page; false when there can be no window. */
export function openMainRoute(path: string): boolean {
  return tellMainWindowInFront('app:navigate', path);
}

/** Brings the main window forward, and tells its page as soon as that has loaded. */
export function tellMainWindowInFront<N extends EventName>(
  name: N,
  ...args: EventArgs<N>
): boolean {
  showOrCreateMainWindow();
  const window = getMainWindow();
  // Creation is refused while the application quits, so there may still be no window, and the
  // message is dropped.
  if (!window) return false;
  const page = window.webContents;
  // A message sent during loading could arrive before the page listens. `once` ties it to this
  // load, so a later reload doesn't deliver it again.
  if (page.isLoadingMainFrame()) page.once('did-finish-load', () => tell(window, name, ...args));
  else tell(window, name, ...args);
  return true;
}

/** Gives the main window the background colour of the theme as it is now. */
export function applyMainWindowTheme(): void {
  getMainWindow()?.setBackgroundColor(mainWindowBackground(currentTheme(), uiV5Build()));
}

export function currentTheme(): ThemeMode {
  return mainWindowTheme(getPrefs().appearance.appTheme, nativeTheme.shouldUseDarkColors);
}

function followSystemTheme(window: BrowserWindow): void {
  // `nativeTheme` outlives the window. Without the removal on "closed", each window created later
  // would add one more listener.
  nativeTheme.on('updated', applyMainWindowTheme);
  window.once('closed', () => nativeTheme.off('updated', applyMainWindowTheme));
}

function handleClose(window: BrowserWindow, platform: NodeJS.Platform): void {
  window.on('close', (event) => {
    const action = mainWindowCloseAction({
      platform,
      quitting: isAppQuitting(),
      keepInTray: getPrefs().app.keepInTray !== false,
      trayAlive: isTrayAlive(),
    });
    if (action === 'allow') return;
    // Must happen before the handler returns, as Electron otherwise destroys the window. Quitting
    // goes on asynchronously from here, with the window still open.
    event.preventDefault();
    if (action === 'quit') {
      void requestQuit();
      return;
    }
    // What remains is putting the window away: it is hidden, not closed, so its page goes on and
    // `showOrCreateMainWindow` finds it again.
    signalMainWindowPutAway();
    hideMainWindow(window);
    maybeShowCloseToTrayNotice(showCloseToTrayBalloon);
  });
}

function showDevelopmentAids(window: BrowserWindow): void {
  // An icon that can't be loaded must not stop the window's creation, so the failure is only
  // logged. `app.dock` exists on macOS alone.
  try {
    app.dock?.setIcon(DEV_APP_ICON_PATH);
  } catch (error) {
    console.warn('[main-window] dev dock icon failed', error);
  }
  window.webContents.openDevTools({ mode: 'detach' });
}
