/*
 * Finds out from the disk how the application was installed and what the installer said about it.
 * The kind can be asked for again and again, while the result is deleted as it is read, so its
 * caller has to keep it.
 */
import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import {
  type InstallKind,
  macInstallKind,
  parseWinInstallMarker,
  type WinResult,
} from '#shared/statistics/install-events';
import { removeFileQuietly } from '../files/remove-file-quietly';
import { readQuietly } from './funnel-files';

/** Where to look for what the installer has left behind. */
export interface InstallPlace {
  readonly platform: string;
  readonly execPath: string;
  readonly appName: string;
  readonly localAppData: string | undefined;
}

export function installKindOf({ platform, execPath, appName }: InstallPlace): InstallKind {
  if (platform === 'darwin') return macInstallKind(execPath);
  // An uninstaller beside the executable under either name is enough, for example "Uninstall
  // Quorvel.exe".
  const hasUninstaller = ['Quorvel', appName].some((name) =>
    existsSync(join(dirname(execPath), `Uninstall ${name}.exe`)),
  );
  return hasUninstaller ? 'win_installer' : 'win_portable';
}

/** The marker speaks once, whatever it says. */
export function consumeWinInstallMarker(place: InstallPlace): WinResult | undefined {
  if (place.platform === 'darwin' || !place.localAppData) return undefined;
  const path = join(place.localAppData, 'Quorvel', 'install-result');
  const text = readQuietly(path);
  if (text === undefined) return undefined;
  // Removed before the text is interpreted, so a marker that makes no sense isn't met again at the
  // next start.
  removeFileQuietly(path);
  return parseWinInstallMarker(text);
}
