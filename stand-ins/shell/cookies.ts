import type { Session } from './session';
import { strictEmitter } from './strict';

/** The cookies of one storage area. They can be reached while one of its pages is open. */
export class Cookies extends strictEmitter('session.cookies', []) {
  readonly #session: Session;

  constructor(session: Session) {
    super();
    this.#session = session;
  }

  /** All of them: the core picks for itself. */
  async get(_filter: Record<string, never>) {
    const found = await this.#session.anyPage?.send('Storage.getCookies');
    return (found?.cookies ?? []).map(({ name, value, domain, path }) => {
      return { name, value, domain, path };
    });
  }

  async remove(url: string, name: string): Promise<void> {
    await this.#session.anyPage?.send('Network.deleteCookies', { url, name });
  }
}
