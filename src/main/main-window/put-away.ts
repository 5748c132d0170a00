import { existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { app, type BrowserWindow } from 'electron';
import { t } from '#shared/text/i18n';
import { systemClock } from '../time/system-clock';
import type { TrayBalloon } from '../tray/tray';
import { shouldShowCloseToTrayNotice } from '../windows/close-policy';

/** Its being there says that the user was told once that closing leaves the application running. */
const NOTICE_FILE = 'close-to-tray-notice-shown';

/** macOS can't hide a window that fills a space of its own: it has to leave that space first. */
export function hideMainWindow(window: BrowserWindow, platform = process.platform): void {
  if (window.isDestroyed()) return;
  if (platform !== 'darwin' || !window.isFullScreen()) {
    window.hide();
    return;
  }
  window.once('leave-full-screen', () => {
    if (!window.isDestroyed()) window.hide();
  });
  window.setFullScreen(false);
}

let noticeTried = false;

/** Says once, ever, that the application goes on in the tray; `showBalloon` says if it showed. */
export function maybeShowCloseToTrayNotice(
  showBalloon: (balloon: TrayBalloon) => boolean,
  platform = process.platform,
): void {
  const marker = join(app.getPath('userData'), NOTICE_FILE);
  const alreadyShown = noticeTried || existsSync(marker);
  if (!shouldShowCloseToTrayNotice({ platform, alreadyShown })) return;
  noticeTried = true;
  const shown = showBalloon({
    title: t('system.tray.closeNoticeTitle'),
    content: t('system.tray.closeNoticeBody'),
  });
  if (!shown) return;
  try {
    writeFileSync(marker, new Date(systemClock.now()).toISOString());
  } catch (error) {
    console.error('[main-window] 记下托盘气泡已显示失败', error);
  }
}
