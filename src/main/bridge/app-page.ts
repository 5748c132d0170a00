import { DEV_ORIGIN } from '#shared/deployment-settings';
import { parseUrl } from '#shared/parse-url';

/** Whether an address shows the application's own page, whatever its route. */
export function isAppPageUrl(address: unknown, packaged: boolean): boolean {
  if (typeof address !== 'string') return false;
  if (!packaged) return address === DEV_ORIGIN || address.startsWith(`${DEV_ORIGIN}/`);

  const url = parseUrl(address);
  if (url?.protocol !== 'file:' || url.host !== '') return false;
  const path = decodedPath(url);
  // A path that begins with two slashes is a network share on Windows, host or no host.
  return path !== undefined && !path.startsWith('//') && path.endsWith('/dist/renderer/index.html');
}

function decodedPath(url: URL): string | undefined {
  try {
    return decodeURIComponent(url.pathname).replaceAll('\\', '/');
  } catch {
    return undefined;
  }
}
