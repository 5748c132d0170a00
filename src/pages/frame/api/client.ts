import axios, { type AxiosResponse } from 'axios';
import { isCurrentAuthResponse, type SentAs } from '#shared/session/auth-response-scope';
import { type Call, post, type Speech } from './call';
import { type ApiFailure, explainFailure, forgetRequest, isApiFailure } from './failure';

export const REQUEST_TIMEOUT_MS = 60_000;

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

/**
 * Whom and what a longer operation works for. It keeps the scope of its start, and gives up
 * once that is no longer current.
 */
export interface SignInScope {
  readonly token: string;
  readonly owner: string;
  readonly base: string;
  isCurrent(): boolean;
}

const NOBODY: SessionHooks = {
  tokenGetter: () => null,
  ownerGetter: () => null,
  refreshHandler: async () => ({ kind: 'refused' }),
  onUnauthorized: () => {},
};

/** Carries the calls of a page window to the product's server. */
export class ApiClient {
  readonly #http = axios.create({ timeout: REQUEST_TIMEOUT_MS });
  #base: string;
  #session = NOBODY;
  #identity: Readonly<Record<string, string>> = {};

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
  setClientIdentity(headers: Readonly<Record<string, string>>): void {
    this.#identity = headers;
  }

  connectSession(hooks: SessionHooks): void {
    this.#session = hooks;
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
    return { token, owner, base, isCurrent };
  }

  /** Sends a call and gives the `data` of its reply. A session that has aged is renewed once. */
  async send<Reply>(call: Call<Reply>): Promise<Reply> {
    const sent = this.#sentAs();
    try {
      return await this.#exchange(call, sent);
    } catch (error) {
      if (!this.#endsSession(error, sent)) throw error;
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
  async #exchange<Reply>(call: Call<Reply>, sent: SentAs): Promise<Reply> {
    try {
      const response = await this.#http.request({
        baseURL: sent.base,
        url: call.path,
        method: call.method,
        data: call.body,
        headers: {
          ...call.headers,
          ...this.#identity,
          ...(sent.authorization && { Authorization: sent.authorization }),
        },
        ...(call.query && { params: call.query }),
        ...(call.timeoutMs && { timeout: call.timeoutMs }),
        ...(call.signal && { signal: call.signal }),
        ...(call.wantsSpeech && { responseType: 'arraybuffer' }),
      });
      const reply: unknown = call.wantsSpeech ? speechOf(response) : response.data?.data;
      return reply as Reply;
    } catch (error) {
      if (isApiFailure(error)) {
        forgetRequest(error);
        explainFailure(error);
      }
      throw error;
    }
  }

  #sentAs(): SentAs {
    const token = this.#session.tokenGetter();
    return { authorization: token ? `Bearer ${token}` : undefined, base: this.#base };
  }

  #endsSession(error: unknown, sent: SentAs): error is ApiFailure {
    return (
      isApiFailure(error) &&
      error.response?.status === 401 &&
      isCurrentAuthResponse(sent, this.#session.tokenGetter(), this.#base)
    );
  }
}

function speechOf({ data, headers }: AxiosResponse<ArrayBuffer>): Speech {
  const mimeType = headers['content-type'];
  return { audio: data, mimeType: typeof mimeType === 'string' ? mimeType : 'audio/mpeg' };
}
