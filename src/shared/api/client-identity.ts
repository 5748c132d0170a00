const DESKTOP_PLATFORMS = ['darwin', 'win32', 'linux'];
const APP_VERSION_RE = /^\d+\.\d+\.\d+(?:[-+][A-Za-z0-9.-]{1,32})?$/;

type ClientIdentityHeaders = { 'X-Platform'?: string; 'X-App-Version'?: string };

/** Tells the server which application asks. What isn't known for sure stays out. */
export function clientIdentityHeaders(
  platform: unknown,
  appVersion: unknown,
): ClientIdentityHeaders {
  const headers: ClientIdentityHeaders = {};
  if (typeof platform === 'string' && DESKTOP_PLATFORMS.includes(platform)) {
    headers['X-Platform'] = platform;
  }
  if (typeof appVersion === 'string' && APP_VERSION_RE.test(appVersion)) {
    headers['X-App-Version'] = appVersion;
  }
  return headers;
}
