import { Menu, type NativeImage, nativeImage, Tray } from 'electron';
import { t } from '#shared/i18n';
import { trayStatusLine } from '#shared/privacy-status';
import { getPrivacyStatus } from '../privacy/status';
import { isInterviewActive, onInterviewStateChange } from '../state/interview-state';
import { toggleFloatingWindow } from './floating';
import { openMainRoute, showOrCreateMainWindow } from './main-window';
import { requestQuit, type TrayBalloon } from './main-window-lifecycle';
import {
  TRAY_COLOR_16,
  TRAY_COLOR_32,
  TRAY_TEMPLATE_16,
  TRAY_TEMPLATE_32,
} from './tray-icons.generated';
import { type TrayActions, trayMenu } from './tray-menu';

/** Elsewhere a running copy can't be replaced: the user fetches the new version himself. */
const SUPPORTS_IN_APP_INSTALL = process.platform === 'darwin';

/** An empty or missing version counts as none. */
export interface TrayUpdateHint {
  suggestedVersion?: string;
  forcedVersion?: string;
}

interface TrayUpdate {
  version: string;
  open: () => void;
}

let tray: Tray | undefined;
let stopFollowing: (() => void) | undefined;
let update: TrayUpdate | undefined;

/** Makes the icon; when it is there already, brings its menu up to date. */
export function createTray(): void {
  if (!isTrayAlive()) {
    tray = new Tray(buildTrayIcon());
    tray.setToolTip(t('system.tray.tooltip'));
    // On macOS a click opens the menu, and that is all it may do.
    if (process.platform !== 'darwin') tray.on('click', showOrCreateMainWindow);
    stopFollowing ??= onInterviewStateChange(refreshTrayMenu);
  }
  refreshTrayMenu();
}

export function isTrayAlive(): boolean {
  return tray !== undefined && !tray.isDestroyed();
}

export function destroyTray(): void {
  stopFollowing?.();
  stopFollowing = undefined;
  tray?.destroy();
  tray = undefined;
}

export function refreshTrayMenu(): void {
  if (!tray || tray.isDestroyed()) return;
  const menu = trayMenu(
    {
      privacyLine: privacyStatusLine(),
      interviewActive: isInterviewActive(),
      update: update && { version: update.version, installsHere: SUPPORTS_IN_APP_INSTALL },
    },
    ACTIONS,
  );
  tray.setContextMenu(Menu.buildFromTemplate(menu));
}

/**
 * Offers an update in the menu. `open` is what the entry does: restart and install on macOS,
 * where the user is asked first while an interview runs; lead to the download elsewhere.
 */
export function setTrayUpdateAvailable(hint: TrayUpdateHint, open: () => void): void {
  const version = hint.forcedVersion || hint.suggestedVersion;
  update = version ? { version, open } : undefined;
  refreshTrayMenu();
}

export function showCloseToTrayBalloon({ title, content }: TrayBalloon): boolean {
  if (process.platform !== 'win32' || !tray || tray.isDestroyed()) return false;
  try {
    tray.displayBalloon({ iconType: 'info', title, content });
    return true;
  } catch {
    return false;
  }
}

const ACTIONS: TrayActions = {
  showMain: showOrCreateMainWindow,
  toggleFloating: toggleFloatingWindow,
  openPrivacy: () => openMainRoute('/settings?section=privacy'),
  openUpdate: () => {
    if (!update) return;
    if (SUPPORTS_IN_APP_INSTALL) void requestQuit(update.open);
    else update.open();
  },
  quit: () => void requestQuit(),
};

function privacyStatusLine(): string | undefined {
  try {
    return trayStatusLine(getPrivacyStatus());
  } catch {
    return undefined;
  }
}

function buildTrayIcon(): NativeImage {
  const mac = process.platform === 'darwin';
  const icon = nativeImage.createFromDataURL(png(mac ? TRAY_TEMPLATE_16 : TRAY_COLOR_16));
  icon.addRepresentation({ scaleFactor: 2, dataURL: png(mac ? TRAY_TEMPLATE_32 : TRAY_COLOR_32) });
  if (mac) icon.setTemplateImage(true);
  return icon;
}

function png(base64: string): string {
  return `data:image/png;base64,${base64}`;
}
