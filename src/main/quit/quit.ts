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
import { holdsUnsavedForm, listenForLastSaves } from './last-saves';
import { QuitRequests } from './quit-request';

export function attachQuitHooks(): void {
  listenForLastSaves();
  // An update that installs closes the windows before the application says that it quits.
  autoUpdater.on('before-quit-for-update', markAppQuitting);
}

/** A question in a box goes out of sight with the main window, and each quit brings it back. */
let isAskingInBox = false;

let isEndingForQuit = false;

/** The user has agreed to quit, and only the end of the interview is still to come. */
export const quitsAfterInterview = (): boolean => isEndingForQuit;

const quitRequests = new QuitRequests(
  {
    // An interview that the quit cuts short is nothing to ask about any more.
    isActive: () => isInterviewActive() && !isAppQuitting(),
    onChange: onInterviewStateChange,
    confirmEnd: confirmEndInterviewForQuit,
    beginEnd() {
      isEndingForQuit = true;
      const floating = getFloatingWindow();
      return isPageReady(floating) && tell(floating, 'quit:end-interview', true);
    },
  },
  { isOpen: holdsUnsavedForm, confirmLoss: confirmLossOfForm },
  systemClock,
);

/**
 * Leaves the application. While a live interview runs, the user is asked first, and the interview
 * is ended in good order; so is whoever has filled in a form. Until they agree, nothing quits. Gives
 * whether it does.
 */
export function requestQuit(leave = () => app.quit()): Promise<boolean> {
  showQuestion();
  return quitRequests.request(() => {
    markAppQuitting();
    leave();
  });
}

/** Asks about an unsaved form alone, if there is one. */
export function mayQuitWithForm(): Promise<boolean> {
  showQuestion();
  return quitRequests.mayLoseForm();
}

async function confirmEndInterviewForQuit(): Promise<boolean> {
  const answer = await askFloatingToConfirmQuit(getFloatingWindow(), systemClock);
  // Without an answer the interview may have ended along with the window that was asked.
  return answer ?? (!isInterviewActive() || confirmWithSystemDialog());
}

function confirmWithSystemDialog(): Promise<boolean> {
  return confirmInBox({
    message: t('system.tray.quitMessage'),
    detail: t('system.tray.quitDetail'),
    buttons: [t('system.tray.continue'), t('system.tray.endAndQuit')],
  });
}

function confirmLossOfForm(): Promise<boolean> {
  return confirmInBox({
    message: t('system.unsavedForm.message'),
    detail: t('system.unsavedForm.detail'),
    buttons: [t('system.unsavedForm.continue'), t('system.unsavedForm.quit')],
  });
}

/** The first button, and closing the box, keep everything as it is. */
async function confirmInBox(question: {
  message: string;
  detail: string;
  buttons: [stay: string, go: string];
}): Promise<boolean> {
  isAskingInBox = true;
  try {
    // An interview may go on meanwhile, so the box needs a window to belong to.
    showQuestion();
    const box = { type: 'warning', defaultId: 0, cancelId: 0, noLink: true } as const;
    const title = t('system.tray.quitTitle');
    const pressed = await withFloatingBelowDialog(() => askInBox({ ...box, title, ...question }));
    return pressed === 1;
  } catch (error) {
    console.error('[quit] asking before the quit failed:', error);
    return false;
  } finally {
    isAskingInBox = false;
  }
}

function showQuestion(): void {
  const window = getMainWindow();
  if (isAskingInBox && window) bringForward(window);
}
