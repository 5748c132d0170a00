import { app } from 'electron';
import { DEV_ORIGIN } from '#shared/deployment-settings';
import { parseUrl } from '#shared/parse-url';
import { entryPagePath } from '../config/entry-page';

/** Whether an address shows the application's own page, whatever its route. */
export function isAppPageUrl(address: unknown): boolean {
  if (typeof address !== 'string') return false;
  if (app.isPackaged) return isAddressOfFile(address, entryPagePath());
  return address === DEV_ORIGIN || address.startsWith(`${DEV_ORIGIN}/`);
}

function isAddressOfFile(address: string, filePath: string): boolean {
  const url = parseUrl(address);
  if (url?.protocol !== 'file:' || url.host !== '') return false;
  const path = decodedPath(url);
  // A path that begins with two slashes is a network share on Windows, host or no host.
  return path !== undefined && !path.startsWith('//') && plain(path) === plain(filePath);
}

/** The browser puts a slash before a drive letter, and writes that as a capital. */
function plain(path: string): string {
  return path
    .replaceAll('\\', '/')
    .replace(/^\/?([a-z]:)/i, (_, drive: string) => drive.toUpperCase());
}

function decodedPath(url: URL): string | undefined {
  try {
    return decodeURIComponent(url.pathname).replaceAll('\\', '/');
  } catch {
    return undefined;
  }
}
