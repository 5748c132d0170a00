import { existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { app, autoUpdater, type BrowserWindow } from 'electron';
import { t } from '#shared/text/i18n';
import { isInterviewActive, onInterviewStateChange } from '../activity/interview-state';
import { isAppQuitting, markAppQuitting } from '../activity/quitting';
import { getFloatingWindow, getMainWindow } from '../bridge/open-windows';
import { tell } from '../bridge/tell';
import { isPageReady } from '../floating/floating-page';
import { askFloatingToConfirmQuit } from '../floating/floating-quit-question';
import { systemClock } from '../time/system-clock';
import { shouldShowCloseToTrayNotice } from './close-policy';
import { askInBox } from './message-box';
import { QuitRequests } from './quit-request';
import { bringForward } from './window-visibility';

/** Its being there says that the user was told once that closing leaves the application running. */
const NOTICE_FILE = 'close-to-tray-notice-shown';

/** An update that installs closes the windows before the application says that it quits. */
export function attachQuitHooks(): void {
  app.on('before-quit', markAppQuitting);
  autoUpdater.on('before-quit-for-update', markAppQuitting);
}

const quitRequests = new QuitRequests(
  {
    // An interview that the quit cuts short is nothing to ask about any more.
    isActive: () => isInterviewActive() && !isAppQuitting(),
    onChange: onInterviewStateChange,
    confirmEnd: confirmEndInterviewForQuit,
    beginEnd: () =>
      isPageReady(getFloatingWindow()) && tell(getFloatingWindow(), 'quit:end-interview'),
  },
  systemClock,
);

/**
 * Leaves the application. While a live interview runs, the user is asked first, and the interview
 * is ended in good order.
 */
export function requestQuit(): Promise<void> {
  return quitRequests.request(() => app.quit());
}

async function confirmEndInterviewForQuit(): Promise<boolean> {
  const answer = await askFloatingToConfirmQuit(getFloatingWindow(), systemClock);
  // Without an answer the interview may have ended along with the window that was asked.
  return answer ?? (!isInterviewActive() || confirmWithSystemDialog());
}

async function confirmWithSystemDialog(): Promise<boolean> {
  try {
    // The interview goes on meanwhile, so the box needs a window to belong to.
    const window = getMainWindow();
    if (window) bringForward(window);
    const pressed = await withFloatingBelowDialog(() =>
      askInBox({
        type: 'warning',
        title: t('system.tray.quitTitle'),
        message: t('system.tray.quitMessage'),
        detail: t('system.tray.quitDetail'),
        buttons: [t('system.tray.continue'), t('system.tray.endAndQuit')],
        defaultId: 0,
        cancelId: 0,
        noLink: true,
      }),
    );
    return pressed === 1;
  } catch (error) {
    console.error('[quit] asking whether to end the interview failed:', error);
    return false;
  }
}

/** Runs a system dialog with the floating window lowered, so that it can't cover the dialog. */
export async function withFloatingBelowDialog<T>(show: () => Promise<T>): Promise<T> {
  const floating = getFloatingWindow();
  if (!floating?.isAlwaysOnTop()) return show();
  floating.setAlwaysOnTop(false);
  try {
    return await show();
  } finally {
    if (!floating.isDestroyed()) floating.setAlwaysOnTop(true, 'screen-saver');
  }
}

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

export interface TrayBalloon {
  title: string;
  content: string;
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
