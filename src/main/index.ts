import { app, session } from 'electron';
import { sleep } from '#shared/time/clock';
import { followOpenedUrls, followSecondLaunches, setupLinkAttribution } from './attribution/links';
import { answerNothingToTheRest } from './bridge/answer';
import { registerFloatingIPC } from './floating/floating-window';
import { registerPermissionIPC } from './permissions/permission-ipc';
import { flushPrefsToDisk, getPrefs, loadPrefsSync } from './prefs/prefs-bridge';
import { registerPrefsIPC } from './prefs/prefs-requests';
import { registerPrivacyIPC } from './privacy/status';
import { registerSecretIPC } from './secrets/seal';
import {
  registerGlobalShortcuts,
  registerShortcutIPC,
  unregisterGlobalShortcuts,
} from './shortcuts/index';
import { describeAboutPanel, showAbout } from './startup/about';
import { Departure, type QuitStep } from './startup/departure';
import { giveUpStart } from './startup/failed-start';
import { launchedAtLogin, syncAutoLaunchPath } from './startup/login-item';
import { leaveThrough, showWindowOnActivation } from './startup/shell-events';
import { runStartSteps, type StartStep } from './startup/steps';
import {
  captureRendererStorage,
  initRendererStorageBackup,
  QUIT_CAPTURE_TIMEOUT_MS,
  stopRendererStorageBackup,
} from './storage-backup/index';
import { systemClock } from './time/system-clock';
import { destroyTray } from './tray/tray';
import { applyGlobalHardening } from './windows/harden-window';
import { createMainWindow } from './windows/main-window';
import { attachQuitHooks, requestQuit } from './windows/main-window-lifecycle';
import { registerWindowIPC } from './windows/window-requests';

/** What the system and the last messages to the pages get before the process ends. */
const SETTLE_MS = 250;

/** Pages may use up 1.5 s of it. The rest is for a slow disk, which must not cost the copy. */
const STORAGE_LIMIT_MS = 5000;

/** Starting, in this order, once the shell is ready. */
const START: readonly StartStep[] = [
  ['link attribution', setupLinkAttribution],
  ['about panel', describeAboutPanel],
  ['hardening', () => applyGlobalHardening(showAbout, requestQuit)],
  ['quit hooks', attachQuitHooks],
  ['preferences', loadPrefsSync],
  ['login item', () => app.isPackaged && syncAutoLaunchPath(getPrefs().app.autoLaunch)],
  ['preference requests', registerPrefsIPC],
  ['window requests', registerWindowIPC],
  ['floating window requests', registerFloatingIPC],
  ['permission requests', registerPermissionIPC],
  ['secret requests', registerSecretIPC],
  ['privacy requests', registerPrivacyIPC],
  ['shortcut requests', registerShortcutIPC],
  ['shortcuts', () => registerGlobalShortcuts(getPrefs().shortcuts)],
  ['storage backup', initRendererStorageBackup],
  ['requests of areas to come', answerNothingToTheRest],
  ['main window', () => createMainWindow({ hidden: app.isPackaged && launchedAtLogin() })],
  ['activation', showWindowOnActivation],
];

/** Leaving, in this order: what must be kept first, what must be given back after it. */
const QUIT: readonly QuitStep[] = [
  [
    'captureRendererStorage',
    () => captureRendererStorage('quit', QUIT_CAPTURE_TIMEOUT_MS),
    STORAGE_LIMIT_MS,
  ],
  ['stopRendererStorageBackup', stopRendererStorageBackup],
  ['flushPageStorage', () => session.defaultSession.flushStorageData()],
  ['flushPrefsToDisk', flushPrefsToDisk],
  ['unregisterGlobalShortcuts', unregisterGlobalShortcuts],
  ['destroyTray', destroyTray],
  ['settle', () => sleep(systemClock, SETTLE_MS)],
];

const departure = new Departure(QUIT, (code) => app.exit(code), systemClock);

if (app.requestSingleInstanceLock()) {
  if (process.platform === 'darwin') app.on('will-finish-launching', followOpenedUrls);
  followSecondLaunches();
  leaveThrough(departure);
  void app
    .whenReady()
    .then(() => runStartSteps(START, (step, error) => giveUpStart(departure, step, error)));
} else {
  // The instance that holds the lock has been told. This one has nothing to clean up.
  app.quit();
}
