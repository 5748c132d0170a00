import { domainToASCII } from 'node:url';
import { app } from 'electron';
import { parseUrl } from '#shared/base/parse-url';
import { DEV_ORIGIN } from '#shared/deployment-settings';
import { entryPagePath } from '../config/entry-page';

/** Whether an address shows the application's own page, whatever its route. */
export function isAppPageUrl(address: unknown): boolean {
  if (typeof address !== 'string') return false;
  if (app.isPackaged) return isAddressOfFile(address, entryPagePath());
  return address === DEV_ORIGIN || address.startsWith(`${DEV_ORIGIN}/`);
}

function isAddressOfFile(address: string, filePath: string): boolean {
  const url = parseUrl(address);
  const path = url?.protocol === 'file:' ? pathOf(url) : undefined;
  return path !== undefined && plain(path) === plain(filePath);
}

/** A host is the computer that shares the folder, and begins the path on Windows. */
function pathOf({ host, pathname }: URL): string | undefined {
  try {
    const path = decodeURIComponent(pathname);
    return host ? `//${host}${path}` : path;
  } catch {
    return undefined;
  }
}

/**
 * The browser puts a slash before the letter of a drive and makes that a capital. The name of a
 * computer it writes as that of any host.
 */
function plain(path: string): string {
  return path
    .replaceAll('\\', '/')
    .replace(/^\/?([a-z]:)/i, (_, drive: string) => drive.toUpperCase())
    .replace(/^\/\/([^/]+)/, (_, computer: string) => `//${domainToASCII(computer)}`);
}
