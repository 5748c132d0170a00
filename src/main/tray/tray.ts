import { Menu, type NativeImage, nativeImage, Tray } from 'electron';
import { trayStatusLine } from '#shared/privacy/privacy-status';
import { t } from '#shared/text/i18n';
import { isInterviewActive } from '../activity/interview-state';
import { onOccupationChange } from '../activity/occupation';
import { isPracticeActive } from '../activity/practice-state';
import { toggleFloatingWindow } from '../floating/floating-window';
import { getPrivacyStatus } from '../privacy/status';
import { requestQuit } from '../quit/quit';
import {
  TRAY_COLOR_16,
  TRAY_COLOR_32,
  TRAY_TEMPLATE_16,
  TRAY_TEMPLATE_32,
} from './tray-icons.generated';
import { type TrayActions, type TrayUpdate, trayMenu } from './tray-menu';

export interface TrayBalloon {
  title: string;
  content: string;
}

/** An empty or missing version counts as none. */
export interface TrayUpdateHint {
  suggestedVersion?: string;
  forcedVersion?: string;
}

/** The ways to the main window, which makes the tray and hides behind it. */
type MainWindowActions = Pick<TrayActions, 'showMain' | 'openPrivacy'>;

let tray: Tray | undefined;
let mainWindow: MainWindowActions | undefined;
let stopFollowing: (() => void) | undefined;
let update: TrayUpdate | undefined;

/** Makes the icon; when it is there already, brings its menu up to date. */
export function createTray(actions: MainWindowActions): void {
  mainWindow = actions;
  if (!tray) {
    tray = new Tray(buildTrayIcon());
    tray.setToolTip(t('system.tray.tooltip'));
    // On macOS a click opens the menu, and that is all it may do.
    if (process.platform !== 'darwin') tray.on('click', actions.showMain);
    stopFollowing = onOccupationChange(refreshTrayMenu);
  }
  refreshTrayMenu();
}

export function isTrayAlive(): boolean {
  return tray !== undefined;
}

export function destroyTray(): void {
  stopFollowing?.();
  stopFollowing = undefined;
  tray?.destroy();
  tray = undefined;
}

export function refreshTrayMenu(): void {
  if (!tray) return;
  const menu = trayMenu(
    {
      platform: process.platform,
      privacyLine: trayStatusLine(getPrivacyStatus()),
      interviewActive: isInterviewActive(),
      practiceActive: isPracticeActive(),
      update,
    },
    ACTIONS,
  );
  tray.setContextMenu(Menu.buildFromTemplate(menu));
}

/** Offers an update in the menu. `open` is what the entry does. */
export function setTrayUpdateAvailable(hint: TrayUpdateHint, open: () => void): void {
  const version = hint.forcedVersion || hint.suggestedVersion;
  update = version ? { version, open } : undefined;
  refreshTrayMenu();
}

export function showCloseToTrayBalloon({ title, content }: TrayBalloon): boolean {
  if (process.platform !== 'win32' || !tray) return false;
  try {
    tray.displayBalloon({ iconType: 'info', title, content });
    return true;
  } catch {
    return false;
  }
}

const ACTIONS: TrayActions = {
  showMain: () => mainWindow?.showMain(),
  toggleFloating: toggleFloatingWindow,
  openPrivacy: () => mainWindow?.openPrivacy(),
  quit: () => void requestQuit(),
};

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
