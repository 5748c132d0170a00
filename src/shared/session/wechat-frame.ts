import { parseUrl } from '#shared/base/parse-url';
import { WECHAT_FRAME_ORIGIN } from '#shared/deployment-settings';

/*
 * WeChat's QR login page is the only page of others that shows inside a window of ours. Here stands
 * where it may go, and how its traces are removed.
 */

/** Where WeChat sends its frame back to, on the API's origin. */
export const WECHAT_CALLBACK_PATH = '/api/v1/auth/wechat/callback';

/** Enough for its own page; it opens no window, sends no form and can't lead ours away. */
export const WECHAT_FRAME_SANDBOX = 'allow-scripts allow-same-origin';

const MAX_URL_LENGTH = 2048;

/** Only a server on the developer's own machine answers at a port of its own. */
const DEV_HOSTS = ['localhost', '127.0.0.1'];

/** Cookies belong to the whole registered domain: the last two labels of the host. */
const COOKIE_DOMAIN = new URL(WECHAT_FRAME_ORIGIN).hostname.split('.').slice(-2).join('.');

/** As much of the shell's cookie store as clearing needs. */
interface CookieStore {
  get(filter: object): Promise<readonly { name: string; domain?: string; path?: string }[]>;
  remove(url: string, name: string): Promise<void>;
}

/** Parses an address that takes part in a login; one that hides something is none. */
export function parseLoginUrl(address: unknown): URL | undefined {
  if (typeof address !== 'string' || address.length > MAX_URL_LENGTH) return undefined;
  const url = parseUrl(address);
  if (url?.username !== '' || url.password !== '') return undefined;
  return url.port === '' || DEV_HOSTS.includes(url.hostname) ? url : undefined;
}

/** As it is, a scan would have WeChat's page lead the whole window to us, which the sandbox refuses. */
export function wechatFrameAddress(address: string): string {
  const url = new URL(address);
  url.searchParams.set('self_redirect', 'true');
  return url.href;
}

/** Whether an embedded frame may go to this address. */
export function isWechatFrameUrl(address: unknown, apiOrigin: string | undefined): boolean {
  const url = parseLoginUrl(address);
  if (!url) return false;
  if (url.origin === WECHAT_FRAME_ORIGIN) return url.pathname.startsWith('/connect/');
  return url.origin === apiOrigin && url.pathname === WECHAT_CALLBACK_PATH;
}

/** Whether a frame shows WeChat's own page, which follows WeChat's rules and gets no permissions. */
export function isWechatThirdPartyFrame(address: unknown): boolean {
  return parseLoginUrl(address)?.origin === WECHAT_FRAME_ORIGIN;
}

/** Forgets who was signed in to WeChat. Gives the number of cookies that are gone. */
export async function clearWechatCookies(store: CookieStore): Promise<number> {
  let removed = 0;
  for (const { name, domain = '', path } of await store.get({})) {
    const host = domain.replace(/^\./, '').toLowerCase();
    if (host !== COOKIE_DOMAIN && !host.endsWith(`.${COOKIE_DOMAIN}`)) continue;
    try {
      await store.remove(`https://${host}${path || '/'}`, name);
      removed++;
    } catch {
      // The others can still go.
    }
  }
  return removed;
}
