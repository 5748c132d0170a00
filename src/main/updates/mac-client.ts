import { once } from 'node:events';
import { autoUpdater as installer } from 'electron';
import type { CancellationToken, UpdateInfo as FeedRelease } from 'electron-updater';
import type { UpdateInfo, UpdateProgress } from '#shared/updates/update-state';

export interface MacClientListener {
  checking(): void;
  notAvailable(version: string): void;
  available(release: UpdateInfo): void;
  progress(progress: UpdateProgress): void;
  downloaded(release: UpdateInfo): void;
  /** May tell of one error several times. */
  failed(error: Error): void;
  /** The system's installer refused the download, or the restart. */
  installFailed(error: Error): void;
}

/** Reads the feed, downloads, and verifies the checksum; the system verifies the signature. */
export interface MacClient {
  /** Whether a check that finds a version goes on to download it. */
  autoDownload: boolean;
  installOnQuit: boolean;
  /** Ends with the check, not with the download that it may start. */
  check(): Promise<void>;
  download(): Promise<void>;
  cancelDownload(): void;
  /** Ends when the system's installer has accepted the download. */
  handOver(): Promise<void>;
  /**
   * Only after `handOver`. The installer is a process of the system's that waits for ours to end,
   * however it ends.
   */
  quitAndInstall(): void;
}

/** It takes the feed's address from a file that the packager puts among the resources. */
export async function loadMacClient(listener: MacClientListener): Promise<MacClient> {
  const { MacUpdater } = await import('electron-updater');
  // Before the updater listens: it passes these errors on without saying whose they are.
  installer.on('error', (error) => listener.installFailed(error));
  const updater = new MacUpdater();

  // Asked to restart before the installer is ready, the updater would remember the wish past every
  // failure, and fulfil it when some later download is accepted. So it is asked only then.
  let accepted: Promise<unknown> | undefined;
  const acceptance = (): Promise<unknown> => {
    const event = once(installer, 'update-downloaded');
    // The error event tells of a refusal.
    event.catch(() => {});
    return event;
  };

  // Its lines name the user's folders, and its failures come as events anyway.
  updater.logger = null;
  updater.on('checking-for-update', () => listener.checking());
  updater.on('update-not-available', ({ version }) => listener.notAvailable(version));
  updater.on('update-available', (release) =>
    listener.available({ ...describe(release), size: release.files[0]?.size }),
  );
  updater.on('download-progress', ({ percent, transferred, total, bytesPerSecond }) =>
    listener.progress({
      percent: percent || 0,
      transferred: transferred || 0,
      total: total || 0,
      bytesPerSecond: bytesPerSecond || 0,
    }),
  );
  updater.on('update-downloaded', (release) => {
    accepted = updater.autoInstallOnAppQuit ? acceptance() : undefined;
    listener.downloaded({ ...describe(release), releaseDate: release.releaseDate });
  });
  updater.on('error', (error) => listener.failed(error));

  // A check during a download gives a new handle, while the download still obeys the old one.
  const handles: CancellationToken[] = [];
  const client: MacClient = {
    autoDownload: false,
    installOnQuit: false,
    async check() {
      updater.autoDownload = client.autoDownload;
      updater.autoInstallOnAppQuit = client.installOnQuit;
      const result = await updater.checkForUpdates();
      // The error event tells of this failure.
      result?.downloadPromise?.catch(() => {});
      if (result?.cancellationToken) handles.push(result.cancellationToken);
    },
    async download() {
      updater.autoInstallOnAppQuit = client.installOnQuit;
      await updater.downloadUpdate(handles.at(-1));
    },
    cancelDownload() {
      for (const handle of handles.splice(0)) handle.cancel();
    },
    async handOver() {
      if (!accepted) {
        accepted = acceptance();
        installer.checkForUpdates();
      }
      await accepted;
    },
    quitAndInstall: () => updater.quitAndInstall(),
  };
  return client;
}

function describe({ version, releaseNotes }: FeedRelease): UpdateInfo {
  return { version, releaseNotes: (typeof releaseNotes === 'string' && releaseNotes) || null };
}
