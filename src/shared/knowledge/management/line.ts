import * as v from 'valibot';
import type { Call } from '#shared/api/call';
import type { Connection } from '#shared/api/connection';
import { isApiFailure } from '#shared/api/failure';
import { KNOWLEDGE_LIMITS } from '#shared/endpoints/knowledge';
import { demand, readReply } from '../checks';

const envelope = v.object({ code: v.literal(0), data: v.unknown() });

export interface LineOptions {
  /** Carries the token of the sign-in that the line is bound to, for its whole life. */
  readonly server: Connection;
  isCurrent(): boolean;
  onUnauthorized(): void;
  onDispose?(): void;
}

/** Passes on the failure of a call, with its code where the service itself is at fault. */
export function throwCoded(error: unknown): never {
  demand(!isApiFailure(error, 'timeout'), 'KNOWLEDGE_REQUEST_ABORTED');
  demand(!isApiFailure(error, 'too-large', 'unreadable'));
  throw error;
}

/** The way to the knowledge service for one sign-in. Once that is over, nothing comes through. */
export class ManagementLine {
  readonly #options: LineOptions;
  readonly #life = new AbortController();

  constructor(options: LineOptions) {
    this.#options = options;
  }

  check(): void {
    demand(!this.#life.signal.aborted && this.#options.isCurrent(), 'KNOWLEDGE_SCOPE_CHANGED');
  }

  dispose(): void {
    if (this.#life.signal.aborted) return;
    this.#life.abort();
    this.#options.onDispose?.();
  }

  /** The `data` of the reply to a call whose path is relative to the knowledge service. */
  protected async request(call: Call): Promise<unknown> {
    this.check();
    try {
      return await this.#exchange(call);
    } catch (error) {
      throwCoded(error);
    } finally {
      // Takes the place of whatever came: neither a result nor a failure is for the next person.
      this.check();
    }
  }

  async #exchange(call: Call): Promise<unknown> {
    const reply = await this.#options.server.open({
      ...KNOWLEDGE_LIMITS,
      ...call,
      path: `/knowledge/${call.path}`,
      signal: this.#life.signal,
    });
    try {
      this.check();
      if (reply.status === 401) this.#options.onUnauthorized();
      if (!reply.ok) throw new Error(`KNOWLEDGE_HTTP_${reply.status}`);
      demand(reply.headers.get('content-type')?.toLowerCase().includes('application/json'));
      return readReply(envelope, await reply.json({ strict: true })).data;
    } catch (error) {
      reply.discard();
      throw error;
    }
  }
}
