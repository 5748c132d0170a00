/*
 * Connects the pages' permission channels with the code that reads, requests and resets
 * permissions. Checks, prompts and the microphone reset go through one `PermissionRequests`, while
 * settings links, the application's location and the relaunch are handled beside it. The channels
 * and the focus watcher share `mediaPermissions`: a visit to the screen settings that is recorded
 * there through a channel later makes the watcher hint at a restart.
 */
import { homedir, release } from 'node:os';
import { app, type BrowserWindow, clipboard, type IpcMainInvokeEvent, shell } from 'electron';
import * as v from 'valibot';
import type { RequestReply } from '#shared/bridge/app-bridge';
import type {
  PermissionCheckResult,
  PermissionGuideStatus,
  PermissionKind,
  RelaunchRefusal,
} from '#shared/permissions/permission';
import { relaunchRefusalOf } from '#shared/permissions/relaunch-refusal';
import { isPermissionKind } from '#shared/permissions/verdict';
import { isInterviewActive } from '../activity/interview-state';
import { isUserOccupied } from '../activity/occupation';
import { isPracticeActive } from '../activity/practice-state';
import { answer } from '../bridge/answer';
import { getMainWindow } from '../bridge/open-windows';
import { tell } from '../bridge/tell';
import { backgroundClock, systemClock } from '../time/system-clock';
import {
  appLocationForUser,
  displayAppLocation,
  type InstalledAt,
  macBundlePath,
  ownBundleId,
} from './app-bundle';
import { buildGuideStatus } from './permission-guide-status';
import { PermissionRequests, RelaunchHint } from './permission-requests';
import { mediaPermissions } from './permissions';
import { resetOwnMicPermission } from './reset-mic-permission';
import { runTool } from './run-tool';

/** Quitting in good order takes a few seconds; longer means that it hangs. */
const RELAUNCH_OVERDUE_MS = 8000;

/**
 * Tells nothing about the real permission, hence "unknown" and no blocking; only the two channels
 * that ask the user reply with it.
 */
const SENDER_FORBIDDEN: PermissionCheckResult = {
  granted: false,
  status: 'unknown',
  message: 'sender forbidden',
  shouldBlock: false,
};

const INVALID_KIND: PermissionCheckResult = {
  granted: false,
  status: 'unknown',
  message: 'invalid permission kind',
};

/**
 * The value comes from a page at run time, where its TypeScript type proves nothing, so the guard
 * has to test it.
 */
const KIND = v.custom<PermissionKind>(isPermissionKind);

/**
 * Read once at load and used for the guide, the shown and copied location and the reveal, so they
 * all speak of the same executable.
 */
const installedAt: InstalledAt = {
  platform: process.platform,
  exePath: process.execPath,
  homeFolder: homedir(),
};

/**
 * Registers the answers to everything that pages ask about permissions. `restart` may ask first
 * whether the application can go, and gives whether it does.
 */
export function registerPermissionIPC(restart: () => Promise<boolean>): void {
  const requests = new PermissionRequests({
    platform: process.platform,
    clock: systemClock,
    permissions: mediaPermissions,
    remind,
    // Only the microphone's prompt is watched until it is answered, so the kind can be fixed here.
    // The window is looked up when the time is over, not when the channels are registered.
    giveUpOnPrompt: () =>
      tell(getMainWindow(), 'permission:prompt-timed-out', { kind: 'microphone' }),
    isBusy: isUserOccupied,
    // A function, so the id is looked up only after a reset has passed the checks for platform,
    // activity and current status.
    bundleId: () => ownBundleId(process.execPath),
    resetMicrophone: (bundleId) => resetOwnMicPermission(runTool, bundleId),
  });

  answer('permission:check', {
    read: [KIND],
    unreadable: INVALID_KIND,
    reply: (kind) => requests.check(kind),
  });
  answer('permission:open-settings', {
    read: [KIND],
    unreadable: { ok: false, error: 'invalid permission kind' },
    // `openPermissionSettings` swallows the failure of a link, so `ok` means that the request was
    // carried out, not that a settings page is showing.
    async reply(kind) {
      await mediaPermissions.openPermissionSettings(kind);
      return { ok: true };
    },
  });
  answer('permission:open-sound-settings', async () => {
    await mediaPermissions.openSoundSettings();
    return { ok: true } as const;
  });
  answer('permission:ask-microphone', {
    refused: SENDER_FORBIDDEN,
    reply: () => requests.askMicrophone(),
  });
  answer('permission:ask-screen', { refused: SENDER_FORBIDDEN, reply: () => requests.askScreen() });
  answer('permission:reset-microphone', {
    refused: { ok: false, reason: 'sender-forbidden' },
    reply: () => requests.resetMicrophone(),
  });
  answer('permission:guide-status', { refused: undefined, reply: guideStatus });
  answer('permission:app-location', {
    refused: undefined,
    reply: () => displayAppLocation(installedAt),
  });
  answer('permission:copy-app-location', { refused: { ok: false }, reply: copyAppLocation });
  answer('permission:reveal-app', { refused: { ok: false }, reply: revealApp });
  // The event is handed on because the refusal check compares its sender and frame with those of
  // the main window.
  answer('permission:relaunch', (event) => relaunch(event, restart));
}

/** Hints at a restart when the user comes back from the screen-recording settings. */
export function watchScreenRelaunchHint(mainWindow: BrowserWindow): void {
  // One hint object has to outlive the single focus events: it remembers which visit it has
  // already hinted at, and a new one for each focus would repeat itself.
  const hint = new RelaunchHint(process.platform, mediaPermissions);
  mainWindow.on('focus', () => {
    if (hint.isDue(systemClock.now())) tell(mainWindow, 'permission:screen-needs-relaunch', {});
  });
}

/** A system prompt easily hides behind a full-screen meeting, or on another display. */
function remind(prompt: { kind: 'microphone' | 'screen'; tracked: boolean }): void {
  const window = getMainWindow();
  if (window) {
    // The window is brought up first and the page told last, so that the message finds a window
    // the user can see.
    if (window.isMinimized()) window.restore();
    if (window.isFullScreen()) window.setFullScreen(false);
    window.show();
    window.focus();
    tell(window, 'permission:prompt-pending', prompt);
  }
  // `app.dock` exists on macOS only, hence the optional call; it also runs when there is no main
  // window to bring forward.
  app.dock?.bounce('critical');
}

/**
 * What `buildGuideStatus` doesn't absorb itself, such as a rejected stale-copy check, ends as
 * undefined, the same value that a refused sender gets.
 */
async function guideStatus(): Promise<PermissionGuideStatus | undefined> {
  try {
    return await buildGuideStatus({
      ...installedAt,
      release: release(),
      isPackaged: app.isPackaged,
      screenAskedThisRun: mediaPermissions.wasScreenAskedThisRun,
      // `check` may throw when the system can't be read; `buildGuideStatus` turns that into
      // "unknown" for the one kind.
      statusOf: (kind) => mediaPermissions.check(kind).status,
      isInApplicationsFolder: () => app.isInApplicationsFolder(),
    });
  } catch {
    return undefined;
  }
}

async function copyAppLocation(): Promise<{ ok: boolean }> {
  const location = appLocationForUser(installedAt);
  if (location === undefined) return { ok: false };
  return clipboard.writeText(location).then(
    () => ({ ok: true }),
    () => ({ ok: false }),
  );
}

function revealApp(): { ok: boolean } {
  const { platform, exePath } = installedAt;
  // On macOS the executable lies inside the application's bundle, so the bundle is what gets
  // shown. Without a bundle path nothing is opened and the reply is `ok: false`.
  const item = platform === 'darwin' ? macBundlePath(exePath) : exePath;
  if (item === undefined) return { ok: false };
  shell.showItemInFolder(item);
  return { ok: true };
}

/**
 * The refusal check comes before `restart`, which may put a question to the user: a page that may
 * not relaunch must not bring that question up. A `restart` that gives false becomes "user-stays",
 * and anything thrown becomes "error", so the page gets a reason instead of a rejection.
 */
async function relaunch(
  event: IpcMainInvokeEvent,
  restart: () => Promise<boolean>,
): Promise<RequestReply<'permission:relaunch'>> {
  try {
    const reason = relaunchRefusal(getMainWindow(), event);
    if (reason) {
      console.warn(`[relaunch] refused reason=${reason}`);
      return { ok: false, reason };
    }
    if (!(await restart())) return { ok: false, reason: 'user-stays' };
    console.info('[relaunch] accepted, quitting');
    // The reply doesn't wait for this timer. A process that quits in time takes it along, so the
    // warning appears only when quitting drags on past 8000 ms.
    backgroundClock.setTimeout(
      () => console.warn('[relaunch] still running 8s after quit'),
      RELAUNCH_OVERDUE_MS,
    );
    return { ok: true };
  } catch (error) {
    // Logs the error's name alone, or the type of a thrown value that isn't an Error, which keeps
    // message texts out of the log.
    console.warn(`[relaunch] threw name=${error instanceof Error ? error.name : typeof error}`);
    return { ok: false, reason: 'error' };
  }
}

function relaunchRefusal(
  mainWindow: BrowserWindow | undefined,
  { sender, senderFrame }: IpcMainInvokeEvent,
): RelaunchRefusal | undefined {
  // Without a main window the optional chains give undefined, so the sender doesn't match and
  // `hasWindow` tells why. The two frames are passed besides the sender because a subframe shares
  // its `webContents` with the top page.
  return relaunchRefusalOf({
    hasWindow: mainWindow !== undefined,
    senderIsMainWindow: sender === mainWindow?.webContents,
    senderFrame,
    mainFrame: mainWindow?.webContents.mainFrame,
    interviewActive: isInterviewActive(),
    practiceActive: isPracticeActive(),
  });
}
