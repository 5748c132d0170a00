import { join } from 'node:path';
import { app, BrowserWindow } from 'electron';
import { isAppPageUrl } from '../bridge/app-page';
import { getMainWindow } from '../bridge/open-windows';
import { backgroundClock } from '../time/system-clock';
import { BACKUP_FILE_NAME, RendererStorageBackupFile } from './backup-file';
import {
  type BackupScheduler,
  type CaptureReason,
  type CaptureResult,
  createBackupScheduler,
} from './scheduler';

/**
 * Keeps a copy of what the pages have stored, beside the storage itself. Nothing reads the copy
 * back: it is there for support, when a storage was lost.
 */

/** How long leaving the application may wait for the pages. */
export const QUIT_CAPTURE_TIMEOUT_MS = 1500;

let scheduler: BackupScheduler | undefined;

export function initRendererStorageBackup(): void {
  if (scheduler) return;
  scheduler = createBackupScheduler({
    file: new RendererStorageBackupFile(join(app.getPath('userData'), BACKUP_FILE_NAME)),
    listSources,
    isRendererPage: isAppPageUrl,
    appVersion: app.getVersion(),
    log: (line) => console.info(line),
    clock: backgroundClock,
  });
  scheduler.start();
}

/** Takes a copy each time the window's page has loaded. */
export function watchWindowForStorageBackup(window: BrowserWindow): void {
  window.webContents.on('did-finish-load', () => void captureRendererStorage('load'));
}

export async function captureRendererStorage(
  reason: CaptureReason,
  budgetMs?: number,
): Promise<CaptureResult> {
  return scheduler ? scheduler.capture(reason, budgetMs) : 'no-source';
}

export async function clearRendererStorageBackup(): Promise<void> {
  await scheduler?.clear();
}

export function stopRendererStorageBackup(): void {
  scheduler?.stop();
}

/** The main window first: its page holds what matters most, and is the most likely to answer. */
function listSources(): Electron.WebContents[] {
  const main = getMainWindow();
  const others = BrowserWindow.getAllWindows().filter((window) => window !== main);
  return [...(main ? [main] : []), ...others]
    .filter((window) => !window.isDestroyed())
    .map((window) => window.webContents);
}
