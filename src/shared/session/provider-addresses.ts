import type { LoginProvider, OAuthProvider } from '#shared/api/session';
import {
  ALIPAY_AUTHORIZE_ORIGIN,
  DOUYIN_AUTHORIZE_ORIGIN,
  WECHAT_FRAME_ORIGIN,
} from '#shared/deployment-settings';
import { parseLoginUrl, WECHAT_CALLBACK_PATH } from '#shared/session/wechat-frame';

/**
 * The server names the page on which a person agrees to a login. It is shown only when it is the
 * provider's own, asks for no more than a login, and reports back to our server and nobody else.
 */

const STATE_RE = /^[A-Za-z0-9_-]{43}$/;

interface ProviderPage {
  readonly origin: string;
  readonly path: string;
  readonly query: Readonly<Record<string, RegExp>>;
  /** On the API's origin, whichever version the API has. */
  readonly callbackPath: string;
  /** WeChat ends its addresses with one. */
  readonly allowsFragment?: true;
}

const oauthCallbackPath = (provider: OAuthProvider) => `/api/v1/auth/oauth/${provider}/callback`;

export const PROVIDER_PAGES: Readonly<Record<LoginProvider, ProviderPage>> = {
  wechat: {
    origin: WECHAT_FRAME_ORIGIN,
    path: '/connect/qrconnect',
    query: { appid: /^wx[0-9a-fA-F]{16}$/, scope: /^snsapi_login$/, response_type: /^code$/ },
    callbackPath: WECHAT_CALLBACK_PATH,
    allowsFragment: true,
  },
  alipay: {
    origin: ALIPAY_AUTHORIZE_ORIGIN,
    path: '/oauth2/publicAppAuthorize.htm',
    query: { app_id: /^\d{16}$/, scope: /^auth_user$/ },
    callbackPath: oauthCallbackPath('alipay'),
  },
  douyin: {
    origin: DOUYIN_AUTHORIZE_ORIGIN,
    path: '/platform/oauth/connect/',
    query: { client_key: /^[A-Za-z0-9]{8,64}$/, scope: /^user_info$/, response_type: /^code$/ },
    callbackPath: oauthCallbackPath('douyin'),
  },
};

export function isProviderPage(
  provider: LoginProvider,
  address: unknown,
  apiBase: string,
): boolean {
  const page = PROVIDER_PAGES[provider];
  const url = parseLoginUrl(address);
  if (url?.origin !== page.origin || url.pathname !== page.path) return false;
  if (url.hash !== '' && !page.allowsFragment) return false;

  // If a name stood there twice, the provider might read the value that we haven't checked.
  const only = (name: string): string => {
    const [value = '', ...more] = url.searchParams.getAll(name);
    return more.length === 0 ? value : '';
  };
  const query = Object.entries({ ...page.query, state: STATE_RE });
  if (!query.every(([name, rule]) => rule.test(only(name)))) return false;

  const callback = parseLoginUrl(only('redirect_uri'));
  const api = parseLoginUrl(apiBase);
  if (!callback || !api || !/^https?:$/.test(api.protocol)) return false;
  const isBare = callback.search === '' && callback.hash === '';
  return isBare && callback.origin === api.origin && callback.pathname === page.callbackPath;
}
