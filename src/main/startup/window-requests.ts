/*
 * Registers what pages may ask of the application as a whole, from its version and its links to
 * quitting and starting again. Each request is bound by name, with answer where the page expects a
 * reply and with listen where it only sets something off. Where read is given, its functions or
 * schemas take the arguments first, and the reply works with what they make of them. Files and
 * page storage are handled in modules of their own.
 */
import { app, shell } from 'electron';
import * as v from 'valibot';
import { isOpenableMainRoute } from '#shared/app-route';
import { toPublicConfig } from '#shared/config/app-config';
import { clearWechatCookies } from '#shared/session/wechat-frame';
import { isUserOccupied } from '../activity/occupation';
import { isAppQuitting } from '../activity/quitting';
import { attributionEnv } from '../attribution/environment';
import { registerJobsEntryIpc } from '../attribution/jobs-entry-link';
import {
  clearPendingAttribution,
  pendingAttributionForLogin,
} from '../attribution/pending-attribution';
import { answer, listen } from '../bridge/answer';
import { getMainWindow } from '../bridge/open-windows';
import { appConfig } from '../config/load-config';
import { queryOsAutoLaunch, startAgain } from '../config/login-item';
import { openMainRoute, showOrCreateMainWindow } from '../main-window/main-window';
import { applyPrefsPatch, getPrefs } from '../prefs/prefs-bridge';
import { requestQuit } from '../quit/quit';
import { handlePreflightReport, parsePreflightReport } from '../reports/preflight-report';
import { getDeviceFingerprint } from '../server';
import { clearRendererStorageBackup } from '../storage-backup/index';
import { backgroundClock } from '../time/system-clock';
import { readExternalLink } from '../windows/external-link';
import { isOnScreen } from '../windows/window-visibility';
import { APP_LAUNCH_ID } from './boot-id';
import { registerFileIPC } from './file-requests';
import { writePageStorage, writeSoon } from './page-storage';

/**
 * The const keeps ok at the literal true, which the return types of relaunch and openLink ask for.
 */
const DONE = { ok: true } as const;

/** What pages ask of the application and its main window in general. */
export function registerWindowIPC(): void {
  registerWindowControls();
  registerFileIPC();

  answer('app:version', () => app.getVersion() || 'unknown');
  answer('app:config', () => toPublicConfig(appConfig));
  answer('app:device-id', () => getDeviceFingerprint());
  answer('app:boot-id', { refused: undefined, reply: () => APP_LAUNCH_ID });
  answer('app:about-panel', showAboutPanel);
  answer('app:clear-cache', clearCache);
  // Called once, so all requests share its two timers; a new pair for each request would write
  // once per change.
  listen('app:write-storage', writeSoon(backgroundClock, writePageStorage));
  answer('app:open-link', {
    read: [v.string()],
    unreadable: { ok: false, error: 'invalid url' },
    reply: openLink,
  });
  answer('app:open-route', {
    read: [v.custom<string>(isOpenableMainRoute)],
    refused: { ok: false },
    unreadable: { ok: false },
    reply: (path) => ({ ok: openMainRoute(path) }),
  });

  // What the system says wins, even when it is false. The stored preference counts only where the
  // system gives null or undefined.
  answer('app:login-item', () => queryOsAutoLaunch() ?? getPrefs().app.autoLaunch);
  // Only a real true switches it on; 1, 'true' or a missing value are read as false.
  answer('app:set-login-item', {
    read: [(enabled) => enabled === true],
    reply(autoLaunch) {
      // Goes through the preferences, so that the stored value changes and the login item follows
      // as an effect of it.
      applyPrefsPatch({ app: { autoLaunch } });
      return autoLaunch;
    },
  });

  answer('app:quit', () => {
    // Only asks for the quit. An unsaved form may still hold it up in before-quit, so the reply
    // doesn't promise an end.
    app.quit();
    return DONE;
  });
  answer('app:relaunch', relaunch);

  answer('attribution:take', () => pendingAttributionForLogin(attributionEnv()));
  answer('attribution:clear', () => {
    clearPendingAttribution(attributionEnv());
    return DONE;
  });
  answer('preflight:report', {
    read: [parsePreflightReport],
    unreadable: undefined,
    reply: handlePreflightReport,
  });
  registerJobsEntryIpc();
}

/** The page draws the title bar outside macOS. Whichever window asks, the main window is meant. */
function registerWindowControls(): void {
  answer('app:on-screen', { refused: true, reply: () => isOnScreen(getMainWindow()) });
  listen('window:minimize', () => getMainWindow()?.minimize());
  listen('window:maximize', () => {
    const window = getMainWindow();
    // Without a main window the test gives undefined, and the other branch does nothing either.
    if (window?.isMaximized()) window.unmaximize();
    else window?.maximize();
  });
  listen('window:close', () => getMainWindow()?.close());
  listen('window:show', () => {
    // A request that arrives during a quit must not open a window again.
    if (!isAppQuitting()) showOrCreateMainWindow();
  });
}

function relaunch(): { ok: true } | { ok: false; reason: 'BUSY' } {
  if (isUserOccupied()) return { ok: false, reason: 'BUSY' };
  // The reply doesn't wait for the quit, so ok means that the restart was asked for, not that it
  // is done.
  void requestQuit(startAgain);
  return DONE;
}

/**
 * The reply is true whether or not a panel appeared.
 */
function showAboutPanel(): true {
  try {
    app.showAboutPanel();
  } catch {
    // Not every system has one.
  }
  return true;
}

/**
 * The session is reached through the main window. Without one, its steps are skipped and only the
 * backup is cleared.
 */
async function clearCache(): Promise<true> {
  const stored = getMainWindow()?.webContents.session;
  await stored?.clearCache();
  // Only the storages named here are emptied, so this call leaves cookies alone.
  await stored?.clearStorageData({ storages: ['localstorage', 'cachestorage'] });
  // A failure with these cookies is swallowed, so that the backup is still cleared; one in the two
  // calls before it ends the request with an error.
  if (stored) await clearWechatCookies(stored.cookies).catch(() => {});
  await clearRendererStorageBackup();
  return true;
}

async function openLink(url: string): Promise<{ ok: true } | { ok: false; error: string }> {
  const link = readExternalLink(url);
  // The refusal already has the shape of the reply and goes back as it is. Otherwise the address
  // that was read is opened, not the text that the page sent.
  if (!link.ok) return link;
  await shell.openExternal(link.address);
  return DONE;
}
