import { type Call, type HeaderMap, post } from '#shared/api/call';
import { bearer, Connection } from '#shared/api/connection';
import { type ApiFailure, isApiFailure, isNotOffered, isPassingTrouble } from '#shared/api/failure';
import { failureStatus } from '#shared/api/failure-status';
import { sendDeletion } from '#shared/api/repeat';
import type { SignInScope } from '#shared/api/sign-in-scope';
import { isCurrentAuthResponse, type SentAs } from '#shared/session/auth-response-scope';
import { finishBeforeQuit } from '../before-quit';
import { pageClock } from '../time/page-clock';

/** How an attempt to renew the session ended. */
export type RefreshOutcome =
  | { readonly kind: 'renewed' }
  /** The server doesn't accept this session any more. */
  | { readonly kind: 'refused' }
  /** Nobody knows: the session stays, and the caller hears why. */
  | { readonly kind: 'failed'; readonly error: unknown };

/** What the session store does for the client. */
interface SessionHooks {
  tokenGetter(): string | null;
  /** The id of the signed-in user. */
  ownerGetter(): string | null;
  refreshHandler(): Promise<RefreshOutcome>;
  /** The server has ended the session. */
  onUnauthorized(errorCode?: string): void;
}

/** What a page asks to learn whether the server has an area at all. */
const ASKS_FOR_AN_AREA = /\/(capabilities|selection-preview)$/;

const NOBODY: SessionHooks = {
  tokenGetter: () => null,
  ownerGetter: () => null,
  refreshHandler: async () => ({ kind: 'refused' }),
  onUnauthorized: () => {},
};

/** Carries the calls of a page window to the product's server. */
export class ApiClient {
  #base: string;
  #session = NOBODY;
  #identity: HeaderMap = {};
  readonly #troubleListeners = new Set<() => void>();

  constructor(base: string) {
    this.#base = base;
  }

  getBaseURL(): string {
    return this.#base;
  }

  updateBaseURL(base: string): void {
    this.#base = base;
  }

  /** The headers that tell the server which installation and which release is asking. */
  setClientIdentity(headers: HeaderMap): void {
    this.#identity = headers;
  }

  getClientIdentity(): HeaderMap {
    return this.#identity;
  }

  connectSession(hooks: SessionHooks): void {
    this.#session = hooks;
  }

  /** Runs after each request that has failed without a decision of the server; gives the end. */
  followTrouble(listener: () => void): () => void {
    this.#troubleListeners.add(listener);
    return () => this.#troubleListeners.delete(listener);
  }

  /** The scope of this moment; none while nobody is signed in. */
  signInScope(): SignInScope | undefined {
    const token = this.#session.tokenGetter();
    const owner = this.#session.ownerGetter();
    if (!token || !owner) return undefined;
    const base = this.#base;
    const isCurrent = (): boolean =>
      token === this.#session.tokenGetter() &&
      owner === this.#session.ownerGetter() &&
      base === this.#base;
    return { token, owner, base, server: this.#connect(base, bearer(token)), isCurrent };
  }

  /**
   * Sends a call and gives the `data` of its reply. A session that has aged is renewed once, and a
   * deletion also succeeds when nothing is there to delete.
   */
  async send<Reply>(call: Call<Reply>): Promise<Reply> {
    const isDeletion = call.method === 'DELETE' && !call.read;
    if (!isDeletion) return this.#sendInSession(call);
    return sendDeletion(pageClock, () => this.#sendInSession(call)) as Promise<Reply>;
  }

  async #sendInSession<Reply>(call: Call<Reply>): Promise<Reply> {
    const sent = this.#sentAs();
    const owner = this.#session.ownerGetter();
    try {
      return await this.#exchange(call, sent);
    } catch (error) {
      if (!this.#endsSession(error, sent)) {
        // The same person may have a newer token by now. With the old one nothing has been done.
        const isTheirs = owner && owner === this.#session.ownerGetter() && sent.base === this.#base;
        if (isTheirs && failureStatus(error) === 401) return this.#repeat(call);
        throw error;
      }
      if (error.errorCode !== 'SESSION_REPLACED') {
        const refresh = await this.#session.refreshHandler();
        if (refresh.kind === 'renewed') return this.#repeat(call);
        if (refresh.kind === 'failed') throw refresh.error;
        // Somebody may have signed in anew while we waited: the refusal is not about them.
        if (!this.#endsSession(error, sent)) throw error;
      }
      this.#session.onUnauthorized(error.errorCode);
      throw error;
    }
  }

  async #repeat<Reply>(call: Call<Reply>): Promise<Reply> {
    const sent = this.#sentAs();
    try {
      return await this.#exchange(call, sent);
    } catch (error) {
      if (this.#endsSession(error, sent)) this.#session.onUnauthorized(error.errorCode);
      throw error;
    }
  }

  /** Asks for a new pair of tokens. A refusal ends nothing here: the session store judges it. */
  refreshSession(refreshToken: string): Promise<unknown> {
    return this.#exchange(post('/auth/refresh', { refreshToken }), this.#sentAs());
  }

  /** One request and its reply, without any care for the session. */
  #exchange<Reply>(call: Call<Reply>, { base, authorization }: SentAs): Promise<Reply> {
    const headers = { ...this.#identity, ...(authorization && { Authorization: authorization }) };
    return this.#connect(base, headers).send(call);
  }

  #sentAs(): SentAs {
    const token = this.#session.tokenGetter();
    return { authorization: token ? `Bearer ${token}` : undefined, base: this.#base };
  }

  #endsSession(error: unknown, sent: SentAs): error is ApiFailure {
    return (
      isApiFailure(error) &&
      error.status === 401 &&
      isCurrentAuthResponse(sent, this.#session.tokenGetter(), this.#base)
    );
  }

  #connect(base: string, headers: HeaderMap): Connection {
    return new Connection({
      base,
      headers,
      clock: pageClock,
      fetch(url, init) {
        const reply = fetch(url, init);
        return init.method === 'GET' ? reply : finishBeforeQuit(reply);
      },
      onFailure: (failure, { path }) => {
        // Waiting for an area that this server lacks, one would ask for it all day.
        const isLacking = ASKS_FOR_AN_AREA.test(path) && isNotOffered(failure);
        if (isLacking || !isPassingTrouble(failure)) return;
        for (const listener of this.#troubleListeners) listener();
      },
    });
  }
}
