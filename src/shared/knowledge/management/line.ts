import * as v from 'valibot';
import type { Call } from '#shared/api/call';
import type { Connection } from '#shared/api/connection';
import { isApiFailure, isKeptBack } from '#shared/api/failure';
import { failureStatus } from '#shared/api/failure-status';
import type { RawReply } from '#shared/api/raw-reply';
import { lookAfter, sendDeletion, sendUntilAnswered } from '#shared/api/repeat';
import { KNOWLEDGE_LIMITS } from '#shared/endpoints/knowledge';
import type { Clock } from '#shared/time/clock';
import { demand, readReply } from '../checks';

const envelope = v.object({ code: v.literal(0), data: v.unknown() });

export interface LineOptions {
  /** Carries the token of the sign-in that the line is bound to, for its whole life. */
  readonly server: Connection;
  readonly clock: Clock;
  isCurrent(): boolean;
  onUnauthorized(): void;
  onDispose?(): void;
}

/** Passes on the failure of a call, with its code where the service itself is at fault. */
export function throwCoded(error: unknown): never {
  demand(!isApiFailure(error, 'timeout'), 'KNOWLEDGE_REQUEST_ABORTED');
  // A firewall may keep back this service alone.
  demand(!isApiFailure(error, 'too-large', 'unreadable', 'foreign'));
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
  protected request(call: Call): Promise<unknown> {
    return this.#guard(() => this.#exchange(call));
  }

  /** Deletes something, which also succeeds when it isn't there any more. */
  protected erase(call: Call, confirmation: v.GenericSchema): Promise<void> {
    return this.#guard(() =>
      sendDeletion(this.#options.clock, async () =>
        readReply(confirmation, await this.#exchange(call)),
      ),
    );
  }

  /**
   * Changes a record. A lost change is sent again, also by the browser itself: one that was done then
   * comes back as a conflict with itself. So after a failure the record tells whether it was.
   */
  protected async amend<Changed extends object>(
    change: () => Promise<Changed>,
    look: () => Promise<Changed | undefined>,
    wanted: object,
  ): Promise<Changed> {
    const { clock } = this.#options;
    try {
      return await sendUntilAnswered(clock, change);
    } catch (failure) {
      const found = await lookAfter(clock, look);
      if (found && repeats(found, wanted)) return found;
      throw failure;
    }
  }

  async #guard<Result>(work: () => Promise<Result>): Promise<Result> {
    this.check();
    try {
      return await work();
    } catch (error) {
      throwCoded(error);
    } finally {
      // Takes the place of whatever came: neither a result nor a failure is for the next person.
      this.check();
    }
  }

  async #exchange(call: Call): Promise<unknown> {
    const life = this.#life.signal;
    try {
      return await this.#options.server.send({
        ...KNOWLEDGE_LIMITS,
        ...call,
        path: `/knowledge/${call.path}`,
        signal: call.signal ? AbortSignal.any([call.signal, life]) : life,
        read: readData,
      });
    } catch (failure) {
      const status = failureStatus(failure);
      // Only the service itself says that something isn't there.
      if (status === undefined || (status === 404 && isKeptBack(failure))) throw failure;
      this.check();
      if (status === 401) this.#options.onUnauthorized();
      throw Object.assign(new Error(`KNOWLEDGE_HTTP_${status}`), { status });
    }
  }
}

async function readData(reply: RawReply): Promise<unknown> {
  try {
    demand(reply.headers.get('content-type')?.toLowerCase().includes('application/json'));
    return readReply(envelope, await reply.json({ strict: true })).data;
  } catch (error) {
    reply.discard();
    throw error;
  }
}

const repeats = (record: object, wanted: object): boolean =>
  Object.entries(wanted).every(([member, value]) => Reflect.get(record, member) === value);
