import { app, autoUpdater } from 'electron';
import { t } from '#shared/text/i18n';
import { isInterviewActive, onInterviewStateChange } from '../activity/interview-state';
import { isAppQuitting, markAppQuitting } from '../activity/quitting';
import { getFloatingWindow, getMainWindow } from '../bridge/open-windows';
import { tell } from '../bridge/tell';
import { isPageReady } from '../floating/floating-page';
import { askFloatingToConfirmQuit } from '../floating/floating-quit-question';
import { systemClock } from '../time/system-clock';
import { askInBox, withFloatingBelowDialog } from '../windows/system-dialogs';
import { bringForward } from '../windows/window-visibility';
import { QuitRequests } from './quit-request';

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
