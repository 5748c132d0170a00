import { pathToFileURL } from 'node:url';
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

/** The host counts, too: on Windows it is the computer that shares the folder. */
function isAddressOfFile(address: string, filePath: string): boolean {
  const url = parseUrl(address);
  const own = pathToFileURL(filePath, { windows: process.platform === 'win32' });
  return url?.protocol === 'file:' && url.host === own.host && pathOf(url) === pathOf(own);
}

/** Browser and Node differ in what they escape, and in how they write the letter of a drive. */
function pathOf({ pathname }: URL): string | undefined {
  try {
    return decodeURIComponent(pathname).replace(/^\/[a-z]:/, (drive) => drive.toUpperCase());
  } catch {
    return undefined;
  }
}
