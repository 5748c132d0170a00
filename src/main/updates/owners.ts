import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { app, shell } from 'electron';
import { get } from '#shared/api/call';
import { MAC_FEED_FILE } from '#shared/updates/mac-feed';
import { redactUpdateError } from '#shared/updates/redact-error';
import { fetchWinUpdateManifest, isNsisInstall } from '#shared/updates/win-manifest';
import { isUserOccupied, onOccupationChange } from '../activity/occupation';
import { tellAll } from '../bridge/tell';
import { showOrCreateMainWindow } from '../main-window/main-window';
import { applyPrefsPatch, getPrefs } from '../prefs/prefs-bridge';
import { finishInMainWindow } from '../quit/last-saves';
import { mayQuitWithForm } from '../quit/quit';
import { postClientReport } from '../reports/client-report';
import { currentRunIsInternal, reportException } from '../reports/report-error';
import { bareServer, updateFeed } from '../server';
import { captureRendererStorage, QUIT_CAPTURE_TIMEOUT_MS } from '../storage-backup/index';
import { backgroundClock } from '../time/system-clock';
import { setTrayUpdateAvailable } from '../tray/tray';
import { AnnouncementChecker } from './announcement-checker';
import { loadMacClient } from './mac-client';
import { MacUpdates } from './mac-updates';
import { ManualUpdates } from './manual-updates';
import { getReleaseNotes } from './release-notes-file';
import { SimulatedUpdates } from './simulated-updates';
import { UpdateRecord } from './update-record';
import type { UpdateContext, UpdateEvent, UpdateWay } from './update-way';
import { Updater } from './updater';

const TRACK_TIMEOUT_MS = 4000;

/** Put into the user-data folder by hand; the application never writes it. */
const INTERNAL_DEVICE_MARKER = 'internal-device';

interface UpdateOwners {
  readonly record: UpdateRecord;
  readonly updater: Updater;
  readonly announcements: AnnouncementChecker;
}

let owners: UpdateOwners | undefined;

/** The owners of this run, joined to the shell, the server and the preferences. */
export function updateOwners(): UpdateOwners {
  owners ??= makeOwners();
  return owners;
}

function makeOwners(): UpdateOwners {
  const context: UpdateContext = {
    runningVersion: app.getVersion(),
    clock: backgroundClock,
    record: new UpdateRecord(tellAll),
    track: trackUpdateEvent,
    reportFailure,
    notesOf: (version) => getReleaseNotes(version)?.markdown || null,
    offerInTray: (hint) => setTrayUpdateAvailable(hint, () => followTrayEntry(way)),
  };
  const way = chooseWay(context);
  const updater = new Updater(context, way, {
    get: () => getPrefs().autoUpdate,
    change: (autoUpdate) => applyPrefsPatch({ autoUpdate }),
  });
  const announcements = new AnnouncementChecker({
    server: bareServer(),
    clock: backgroundClock,
    platform: process.platform,
    runningVersion: context.runningVersion,
    random: Math.random,
    isInternalDevice,
    dispatchForced: (demand) => updater.dispatchForced(demand),
    reportFailure,
  });
  return { record: context.record, updater, announcements };
}

function chooseWay(context: UpdateContext): UpdateWay {
  if (process.platform !== 'darwin') {
    return new ManualUpdates(context, {
      installed: process.platform === 'win32' && isNsisInstall(process.execPath, existsSync),
      fetchManifest: () => fetchWinUpdateManifest(updateFeed()),
    });
  }
  if (!app.isPackaged) {
    return new SimulatedUpdates(context, {
      failsOnce: process.env.QV_DEV_UPDATE_FAIL === '1',
      downloadsByItself: () => getPrefs().autoUpdate.policy === 'auto',
      fetchFeed: () =>
        updateFeed().send({ ...get(`/${MAC_FEED_FILE}`), read: (reply) => reply.text() }),
    });
  }
  return new MacUpdates(context, {
    home: homedir(),
    loadClient: loadMacClient,
    isUserOccupied,
    onOccupationChange,
    backUpStorage: () => void captureRendererStorage('update-downloaded'),
    async prepareRestart() {
      if (!(await mayQuitWithForm())) return false;
      // The installer closes the windows before the quit begins, which could ask no page then.
      await finishInMainWindow();
      await captureRendererStorage('update-install', QUIT_CAPTURE_TIMEOUT_MS).catch(() => {});
      return true;
    },
  });
}

function followTrayEntry(way: UpdateWay): void {
  if (way instanceof ManualUpdates) {
    way
      .downloadAddress()
      .then((address) => shell.openExternal(address))
      .catch(reportFailure);
  } else if (!way.install?.().ok) {
    // A forced update is offered before it has come. The window shows how far it is.
    showOrCreateMainWindow();
  }
}

function trackUpdateEvent(...[eventName, props]: UpdateEvent): void {
  postClientReport(
    { kind: 'update_event', message: eventName, context: { eventName, ...props } },
    { internal: currentRunIsInternal(), timeoutMs: TRACK_TIMEOUT_MS },
  );
}

function reportFailure(error: unknown): void {
  reportException('auto_update', redactUpdateError(error, homedir()));
}

function isInternalDevice(): boolean {
  return (
    !app.isPackaged ||
    process.env.QUORVEL_INTERNAL === '1' ||
    existsSync(join(app.getPath('userData'), INTERNAL_DEVICE_MARKER))
  );
}
