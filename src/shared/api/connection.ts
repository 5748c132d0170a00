import type { Clock } from '#shared/time/clock';
import type { Call, HeaderMap } from './call';
import { CallWatch } from './call-watch';
import { RawReply } from './raw-reply';

export type Fetch = (url: string, init: RequestInit) => Promise<Response>;

interface ConnectionOptions {
  /** Where the server's paths begin. */
  readonly base: string;
  readonly fetch: Fetch;
  readonly clock: Clock;
  /** Go with every call, and win over the call's own. */
  readonly headers?: HeaderMap;
  /** Hears of each call that `send` couldn't bring to its end. */
  readonly onFailure?: (failure: unknown, call: Call) => void;
}

export const bearer = (token: string | null | undefined): HeaderMap =>
  token ? { Authorization: `Bearer ${token}` } : {};

/**
 * The one way to the server, for pages and core. It sends what it is given, once: it renews no
 * session and signs nobody out. Every failure is an `ApiFailure`.
 */
export class Connection {
  readonly #options: ConnectionOptions;

  constructor(options: ConnectionOptions) {
    this.#options = options;
  }

  get base(): string {
    return this.#options.base;
  }

  /** The same connection with more headers. */
  with(headers: HeaderMap): Connection {
    return new Connection({ ...this.#options, headers: { ...this.#options.headers, ...headers } });
  }

  /** Gives the call's result, as a rule the `data` of the envelope. Fails unless the status is 2xx. */
  async send<Reply>(call: Call<Reply>): Promise<Reply> {
    try {
      const reply = await this.open(call);
      if (!reply.ok) throw await reply.failure();
      return await (call.read ? call.read(reply) : (reply.data() as Promise<Reply>));
    } catch (failure) {
      this.#options.onFailure?.(failure, call);
      throw failure;
    }
  }

  /** Gives the reply as soon as its head is there, whatever its status. */
  async open(call: Call): Promise<RawReply> {
    const { base, fetch, clock, headers } = this.#options;
    const request = requestOf(call, headers);
    const watch = new CallWatch(clock, call);
    const response = await watch.waitFor(() =>
      fetch(addressOf(base, call), { ...request, signal: watch.signal }),
    );
    return new RawReply(response, watch, call.maxBytes);
  }
}

function addressOf(base: string, { path, query = {} }: Call): string {
  const given = Object.entries(query).flatMap(([name, value]) =>
    value === undefined ? [] : `${name}=${encodeURIComponent(value)}`,
  );
  return base.replace(/\/$/, '') + path + (given.length > 0 ? `?${given.join('&')}` : '');
}

function requestOf({ method, body, headers, redirect }: Call, fixed?: HeaderMap): RequestInit {
  const isJson = body !== undefined && !(body instanceof FormData);
  const all = { ...(isJson && { 'Content-Type': 'application/json' }), ...headers, ...fixed };
  return {
    method,
    headers: all,
    ...(body !== undefined && { body: body instanceof FormData ? body : JSON.stringify(body) }),
    redirect: redirect ?? 'follow',
    credentials: 'omit',
    // A cache would keep one person's data on disk and for the next, and a wrong redirect for good.
    cache: 'no-store',
  };
}
