import type { Cookie, CookiesGetFilter, CookiesSetDetails } from 'electron';
import type { Session } from './session';
import { strictEmitter } from './strict';

/** The cookies of one storage area. They can be reached while one of its pages is open. */
export class Cookies extends strictEmitter('session.cookies') {
  readonly #session: Session;

  constructor(session: Session) {
    super();
    this.#session = session;
  }

  async get(filter: CookiesGetFilter): Promise<Cookie[]> {
    const { cookies } = (await this.#session.anyPage?.send('Storage.getCookies')) ?? {
      cookies: [],
    };
    const host = filter.url ? new URL(filter.url).hostname : undefined;
    return cookies
      .filter(
        ({ name, domain, path }) =>
          (filter.name ?? name) === name &&
          (filter.path ?? path) === path &&
          (!filter.domain || belongsTo(domain, filter.domain)) &&
          (!host || belongsTo(host, domain)),
      )
      .map(({ name, value, domain, path, secure, httpOnly, session, expires }) => ({
        name,
        value,
        domain,
        path,
        secure,
        httpOnly,
        session,
        hostOnly: !domain.startsWith('.'),
        sameSite: 'unspecified',
        ...(session ? {} : { expirationDate: expires }),
      }));
  }

  async set({ url, expirationDate, name = '', value = '' }: CookiesSetDetails): Promise<void> {
    const cookie = { url, name, value, ...(expirationDate ? { expires: expirationDate } : {}) };
    await this.#session.anyPage?.send('Network.setCookie', cookie);
  }

  async remove(url: string, name: string): Promise<void> {
    await this.#session.anyPage?.send('Network.deleteCookies', { url, name });
  }

  async flushStore(): Promise<void> {}
}

/** A domain's cookies reach its sub-domains too. */
function belongsTo(host: string, domain: string): boolean {
  const bare = domain.replace(/^\./, '');
  return host.replace(/^\./, '') === bare || host.endsWith(`.${bare}`);
}
