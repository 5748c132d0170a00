import { at, type Call, get, put } from '#shared/api/call';
import type { Connection } from '#shared/api/connection';
import { isCanonicalUuid } from '#shared/base/uuid';
import type { NativeEndResolution } from '#shared/interview/held-ends';
import { takenOverFromBody } from '#shared/interview/takeover';
import { isWellFormedToken } from '#shared/session/token-shape';
import { t } from '#shared/text/i18n';
import type { Clock } from '#shared/time/clock';
import {
  fileNativeEndJournal,
  type NativeEndIntent,
  type NativeEndJournal,
  nativeEndNamespace,
  normalizeNativeEndBase,
} from './native-end-journal';
import { askBriefly, type ShortReply } from './short-reply';

const RETRY_DELAYS_MS = [5000, 30_000, 120_000];

const SCOPE_INVALID = 'NATIVE_END_SCOPE_INVALID';

/** A user of one server. */
export interface EndOwner {
  readonly ownerId: string;
  readonly apiBase: string;
}

/** Whose interview it is, as the server said at its start: at its end the server may be out of reach. */
export interface NativeEndAttribution extends EndOwner {
  readonly interviewId: string;
}

/** Answers that should reach the server before the end of their interview does. */
interface UnsentAnswers {
  /** Gives whether the end may follow. Never fails. */
  send(whose: NativeEndAttribution, server: Connection): Promise<boolean>;
  /** The interviews that have some left. */
  interviewsOf(user: EndOwner): string[];
}

interface CoordinatorOptions {
  /** The folder of the journals. */
  readonly root: string;
  readonly apiBase: string;
  readonly server: (token: string) => Connection;
  readonly clock: Clock;
  readonly unsent?: UnsentAnswers;
}

export interface EndOptions {
  /** The main window will open the interview. */
  readonly notify?: boolean;
  /** What the server has to hear before the end. Never fails. */
  readonly sendAfter?: Promise<unknown>;
}

type NativeEndOutcome = 'ended' | 'rejected' | 'transient';

/** What only memory holds of one user's ends. */
interface OwnerMemory {
  /** Ends that the journal didn't take. */
  readonly volatile: Map<string, NativeEndIntent>;
  readonly flights: Map<string, Promise<NativeEndOutcome>>;
  /** The interview that the main window is still to hear of. */
  notice: string | null;
}

/**
 * Sees to it that the server learns of every interview that ended here. An end is written down
 * before it is sent, and stays so until the server confirms it, be that in a later run.
 */
export class NativeEndCoordinator {
  readonly #options: CoordinatorOptions;
  readonly #memories = new Map<string, OwnerMemory>();
  readonly #running = new Set<Promise<unknown>>();

  constructor(options: CoordinatorOptions) {
    this.#options = options;
  }

  async bindOwner(
    token: string,
    interviewId: string,
    expectedOwnerId?: string,
  ): Promise<NativeEndAttribution> {
    if (!isWellFormedToken(token) || !isCanonicalUuid(interviewId)) throw new Error(SCOPE_INVALID);
    const scope = await this.#proof(token, at`/knowledge/interviews/${interviewId}/recovery-scope`);
    const ownerId = scope?.ownerId;
    const isSound =
      scope?.protocolVersion === 1 &&
      scope.interviewId === interviewId &&
      isCanonicalUuid(ownerId) &&
      (expectedOwnerId === undefined || ownerId === expectedOwnerId);
    if (!isSound) throw new Error(SCOPE_INVALID);
    return { interviewId, ownerId, apiBase: this.#apiBase };
  }

  /** Records an end before it returns, and begins to send it. */
  commit(
    { interviewId, ownerId, apiBase }: NativeEndAttribution,
    seconds: number,
    token: string,
    { notify = true, sendAfter }: EndOptions = {},
  ): { durable: boolean } {
    if (apiBase !== this.#apiBase) throw new Error(SCOPE_INVALID);
    const memory = this.#memory(ownerId);
    const intent = {
      interviewId: interviewId.toLowerCase(),
      nativeDurationSeconds: Math.max(0, Math.floor(seconds)),
    };
    let durable = true;
    try {
      this.#journal(ownerId).add(intent);
    } catch {
      durable = false;
      memory.volatile.set(intent.interviewId, intent);
    }
    if (notify) memory.notice = intent.interviewId;
    if (isWellFormedToken(token)) {
      this.#attempt(ownerId, intent, token, RETRY_DELAYS_MS, sendAfter);
    }
    return { durable };
  }

  /** An unreadable journal may hold any end. */
  pending(ownerId: string, interviewId: string): boolean {
    if (this.#memory(ownerId).volatile.has(interviewId)) return true;
    return this.#load(ownerId)?.some((intent) => intent.interviewId === interviewId) ?? true;
  }

  /** Sends every open end of a user, and says what is left. */
  async resolve(token: string, ownerId: string): Promise<NativeEndResolution> {
    if (!isWellFormedToken(token) || !isCanonicalUuid(ownerId)) throw new Error(SCOPE_INVALID);
    const profile = await this.#proof(token, '/user/profile');
    if (profile?.id !== ownerId) throw new Error(SCOPE_INVALID);

    await this.#sendAll(ownerId, token, RETRY_DELAYS_MS);
    const memory = this.#memory(ownerId);
    const left = this.#load(ownerId);
    const { notice } = memory;
    memory.notice = null;
    return { notice, pending: left?.length ?? 0, invalid: !left, volatile: memory.volatile.size };
  }

  /** Puts a journal that can't be read aside. Dormant: nothing calls it. */
  quarantineInvalid(ownerId: string): string[] {
    return this.#journal(ownerId).quarantine();
  }

  /** For tests: completes when nothing is being sent, though retries may still wait for their time. */
  async settled(): Promise<void> {
    while (this.#running.size > 0) await Promise.all(this.#running);
  }

  get #apiBase(): string {
    return normalizeNativeEndBase(this.#options.apiBase);
  }

  #memory(ownerId: string): OwnerMemory {
    const namespace = nativeEndNamespace(this.#apiBase, ownerId);
    const memory = this.#memories.get(namespace) ?? {
      volatile: new Map(),
      flights: new Map(),
      notice: null,
    };
    this.#memories.set(namespace, memory);
    return memory;
  }

  #journal(ownerId: string): NativeEndJournal {
    return fileNativeEndJournal(this.#options.root, { apiBase: this.#apiBase, ownerId });
  }

  #load(ownerId: string): NativeEndIntent[] | undefined {
    try {
      return this.#journal(ownerId).load();
    } catch {
      return undefined;
    }
  }

  /** All that the server hasn't confirmed yet, by interview. */
  #open(ownerId: string): Map<string, NativeEndIntent> {
    const all = [...(this.#load(ownerId) ?? []), ...this.#memory(ownerId).volatile.values()];
    return new Map(all.map((intent) => [intent.interviewId, intent]));
  }

  #attempt(
    ownerId: string,
    intent: NativeEndIntent,
    token: string,
    delaysMs: number[],
    sendAfter?: Promise<unknown>,
  ): void {
    if (!this.pending(ownerId, intent.interviewId)) return;
    const [delayMs, ...laterMs] = delaysMs;
    const retry = () => this.#attempt(ownerId, intent, token, laterMs);
    this.#track(
      this.#end(ownerId, intent, token, sendAfter).then((outcome) => {
        if (outcome === 'transient' && delayMs) this.#options.clock.setTimeout(retry, delayMs);
      }),
    );
  }

  /** A retry and a resolution that meet share one request, also while it still has to wait. */
  #end(
    ownerId: string,
    intent: NativeEndIntent,
    token: string,
    sendAfter?: Promise<unknown>,
  ): Promise<NativeEndOutcome> {
    const { flights } = this.#memory(ownerId);
    const { interviewId } = intent;
    const underWay = flights.get(interviewId);
    if (underWay) return underWay;
    const flight = Promise.resolve(sendAfter)
      .then(() => this.#send(ownerId, intent, token))
      .then((outcome) => {
        flights.delete(interviewId);
        if (outcome === 'ended') this.#forget(ownerId, interviewId);
        return outcome;
      });
    flights.set(interviewId, flight);
    this.#track(flight);
    return flight;
  }

  /** Tries whatever is left a few times more. */
  async #sendAll(ownerId: string, token: string, [delayMs, ...laterMs]: number[]): Promise<void> {
    const { unsent, clock } = this.#options;
    const user = { ownerId, apiBase: this.#apiBase };
    const open = this.#open(ownerId);
    this.#track(this.#sendOverdue(user, token, open));
    for (const intent of open.values()) await this.#end(ownerId, intent, token);

    const isDone = this.#open(ownerId).size === 0 && !unsent?.interviewsOf(user).length;
    if (isDone || !delayMs) return;
    clock.setTimeout(() => this.#track(this.#sendAll(ownerId, token, laterMs)), delayMs);
  }

  /** Tries answers again whose interview has ended without them. Nobody waits for that. */
  async #sendOverdue(
    user: EndOwner,
    token: string,
    open: ReadonlyMap<string, unknown>,
  ): Promise<void> {
    const { unsent, server } = this.#options;
    for (const interviewId of unsent?.interviewsOf(user) ?? []) {
      if (!open.has(interviewId)) await unsent?.send({ ...user, interviewId }, server(token));
    }
  }

  async #send(ownerId: string, intent: NativeEndIntent, token: string): Promise<NativeEndOutcome> {
    const { interviewId, nativeDurationSeconds } = intent;
    const { unsent, server } = this.#options;
    const whose = { interviewId, ownerId, apiBase: this.#apiBase };
    if (unsent && !(await unsent.send(whose, server(token)))) return 'transient';
    const end = put(at`/interviews/${interviewId}/end`, { nativeDurationSeconds });
    const reply = await this.#request(token, end);
    if (!reply) return 'transient';
    const { status, data, refusal } = reply;
    const isOurs = data?.id === interviewId && data.userId === ownerId;
    if (isOurs && typeof data.status === 'string' && data.status !== 'IN_PROGRESS') return 'ended';
    if (takenOverFromBody(status, refusal)) return 'ended';
    if (status === 404 && (await this.#confirmedGone(interviewId, token))) return 'ended';
    return [401, 403, 404].includes(status) ? 'rejected' : 'transient';
  }

  /** A 404 alone may as well come from a proxy or a server that is being replaced. */
  async #confirmedGone(interviewId: string, token: string): Promise<boolean> {
    const reply = await this.#request(token, get(at`/interviews/${interviewId}`));
    return reply?.status === 404 && reply.refusal?.message === t('system.interviewNotFound');
  }

  #forget(ownerId: string, interviewId: string): void {
    this.#memory(ownerId).volatile.delete(interviewId);
    try {
      this.#journal(ownerId).remove(interviewId);
    } catch {
      // The next resolution finds it again, and the server doesn't mind a second end.
    }
  }

  /** What the server says of a token's rights; nothing when it refuses. */
  async #proof(token: string, path: string): Promise<ShortReply['data']> {
    const reply = await this.#request(token, get(path));
    if (!reply) throw new Error('NATIVE_END_SCOPE_UNAVAILABLE');
    return reply.data;
  }

  #request(token: string, call: Call): Promise<ShortReply | undefined> {
    return askBriefly(this.#options.server(token), call);
  }

  #track(work: Promise<unknown>): void {
    this.#running.add(work);
    void work.then(() => this.#running.delete(work));
  }
}
