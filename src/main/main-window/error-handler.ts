import { inspect } from 'node:util';
import { app, type BrowserWindow } from 'electron';
import { childProcessGoneReport } from '#shared/reports/child-process-gone';
import { withoutTokens } from '#shared/session/without-tokens';
import { t } from '#shared/text/i18n';
import { isInterviewActive, onInterviewStateChange } from '../activity/interview-state';
import { isUserOccupied } from '../activity/occupation';
import { isAppQuitting } from '../activity/quitting';
import { requestQuit } from '../quit/quit';
import { reportError, reportException } from '../reports/report-error';
import { systemClock } from '../time/system-clock';
import { Revivals } from '../windows/revivals';
import { askInBox } from '../windows/system-dialogs';
import { isOnScreen } from '../windows/window-visibility';

/**
 * Gives the user a way on when the main window's page has crashed or hangs, and reports what goes
 * wrong in the processes behind it. Call it for every main window.
 */
export function setupErrorHandlers(mainWindow: BrowserWindow): void {
  const { webContents: page } = mainWindow;
  /** The shell speaks up again while people keep clicking on a hung page; one question is enough. */
  let hang: 'none' | 'asking' | 'replacing' = 'none';
  const revivals = new Revivals();
  let wasShown = false;
  mainWindow.once('show', () => {
    wasShown = true;
  });

  page.on('render-process-gone', (_event, { reason, exitCode }) => {
    if (hang === 'replacing') {
      hang = 'none';
      reloadSoon();
      return;
    }
    if (reason !== 'clean-exit') {
      const error = new Error(`renderer ${reason}`);
      reportException('renderer_crashed', error, { reason, exitCode });
    }
    if (reason === 'oom') {
      if (revivals.isWorthwhile(systemClock.now())) reloadSoon();
      return;
    }
    if (reason !== 'crashed' && reason !== 'killed') return;
    // Who talks to somebody has no time for a question, least of all on a shared screen. And of a
    // window out of sight nobody need know.
    const canAsk = !isUserOccupied() && isOnScreen(mainWindow);
    if (!canAsk && revivals.isWorthwhile(systemClock.now())) reloadSoon();
    else offerReloadOnceSeen();
  });

  mainWindow.on('unresponsive', async () => {
    if (hang !== 'none') return;
    // It can wait until somebody wants to see the page: their clicks on it bring this event again.
    if (!isOnScreen(mainWindow)) return;
    hang = 'asking';
    const pressed = await askInBox({
      type: 'warning',
      title: t('system.hang.title'),
      message: t('system.hang.message'),
      buttons: [t('system.hang.wait'), t('system.crash.reload')],
    });
    hang = 'none';
    if (pressed !== 1 || page.isDestroyed()) return;
    if (page.isCrashed()) {
      reload();
      return;
    }
    // A page that hangs can't take part in its own reload, so its process has to go first.
    hang = 'replacing';
    page.forcefullyCrashRenderer();
  });

  async function offerReload(): Promise<void> {
    const pressed = await askInBox({
      type: 'error',
      title: t('system.crash.title'),
      message: t('system.crash.message'),
      buttons: [t('system.crash.reload'), t('system.crash.quit')],
    });
    if (pressed === 1) await requestQuit();
    // Who would rather go on with a live interview needs the page again, too.
    if (!isAppQuitting()) reload();
  }

  /**
   * After an interview, and once the window is there to hold the question: on macOS one without a
   * window would stop the core, in the middle of the interview's end.
   */
  function offerReloadOnceSeen(): void {
    const ask = (): void => {
      if (!page.isDestroyed() && (isInterviewActive() || !isOnScreen(mainWindow))) return;
      stopFollowing();
      mainWindow.off('show', ask).off('restore', ask);
      if (!isAppQuitting() && !page.isDestroyed()) void offerReload();
    };
    const stopFollowing = onInterviewStateChange(ask);
    mainWindow.on('show', ask).on('restore', ask);
    ask();
    // A new window waits for the first drawing of its page, which won't come.
    if (!wasShown) mainWindow.show();
  }

  /** Not from within the event of its end: the shell is still clearing up after the process. */
  function reloadSoon(): void {
    systemClock.setTimeout(reload, 0);
  }

  function reload(): void {
    if (!page.isDestroyed()) page.reload();
  }

  watchProcesses();
}

let watching = false;

/** An error that nobody caught must not end a running interview: the core reports it and goes on. */
function watchProcesses(): void {
  if (watching) return;
  watching = true;

  process.on('uncaughtException', (error) => {
    console.error('Uncaught exception in main process:', printable(error));
    reportException('main_uncaught', error);
  });
  process.on('unhandledRejection', (reason) => {
    console.error('Unhandled rejection in main process:', printable(reason));
    reportException('main_unhandled_rejection', reason);
  });
  app.on('child-process-gone', (_event, details) => {
    const gone = childProcessGoneReport({ ...details });
    if (gone) reportError({ kind: 'child_process_gone', ...gone });
  });
}

/** As the console would print it; a failed request may carry its own headers. */
function printable(error: unknown): string {
  return withoutTokens(inspect(error));
}
