import { readFile, realpath } from 'node:fs/promises';
import { posix, win32 } from 'node:path';

/** Where the running application lies, and what the user may be told about it. */

export interface InstalledAt {
  platform: string;
  exePath: string;
  homeFolder: string;
}

/** The ".app" folder around a macOS executable; none in development. */
export function macBundlePath(exePath: string): string | undefined {
  const bundle = posix.resolve(exePath, '../../..');
  return bundle.endsWith('.app') ? bundle : undefined;
}

/** The full path, for the clipboard. */
export function appLocationForUser({ platform, exePath }: InstalledAt): string | undefined {
  if (platform === 'darwin') return macBundlePath(exePath);
  return platform === 'win32' ? win32.dirname(exePath) : undefined;
}

/** A short form to show, without the user's name; none for places that only the system knows. */
export function displayAppLocation(at: InstalledAt): string | undefined {
  const bundle = at.platform === 'darwin' ? macBundlePath(at.exePath) : undefined;
  if (bundle === undefined || isTemporary(bundle)) return undefined;
  const home = at.homeFolder.replace(/\/+$/, '');
  if (home !== '' && (bundle === home || bundle.startsWith(`${home}/`))) {
    return `~${bundle.slice(home.length)}`;
  }
  return bundle.startsWith('/Volumes/') ? `/Volumes/…/${posix.basename(bundle)}` : bundle;
}

/** macOS runs a freshly downloaded application from a copy at a random place. */
function isTemporary(bundle: string): boolean {
  return bundle.includes('/AppTranslocation/') || bundle.startsWith('/private/var/folders/');
}

/** Whether an Applications folder holds another copy of this name: the user may start that one. */
export async function detectStaleCopy(
  at: InstalledAt,
  systemApplications = '/Applications',
): Promise<boolean | null> {
  const bundle = macBundlePath(at.exePath);
  if (bundle === undefined) return null;
  try {
    const running = await realpath(bundle);
    for (const folder of [systemApplications, posix.join(at.homeFolder, 'Applications')]) {
      const installed = await realpathIfThere(posix.join(folder, posix.basename(bundle)));
      if (installed !== undefined && installed !== running) return true;
    }
    return false;
  } catch {
    return null;
  }
}

async function realpathIfThere(path: string): Promise<string | undefined> {
  try {
    return await realpath(path);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw error;
  }
}

/** The name under which macOS keeps this application's permissions. */
export async function ownBundleId(exePath: string): Promise<string | undefined> {
  const bundle = macBundlePath(exePath);
  if (bundle === undefined) return undefined;
  try {
    const info = await readFile(posix.join(bundle, 'Contents/Info.plist'), 'utf8');
    const id = /<key>CFBundleIdentifier<\/key>\s*<string>([^<]*)<\/string>/.exec(info)?.[1]?.trim();
    return id !== undefined && /^[A-Za-z0-9.-]{1,100}$/.test(id) ? id : undefined;
  } catch {
    return undefined;
  }
}
