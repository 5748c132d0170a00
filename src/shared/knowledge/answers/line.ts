import { at, type Call, get, post } from '#shared/api/call';
import type { Connection } from '#shared/api/connection';
import { isApiFailure, isMissing } from '#shared/api/failure';
import type { RawReply } from '#shared/api/raw-reply';
import { NO_TIME_LIMIT } from '#shared/api/time-limits';
import { isCanonicalUuid } from '#shared/base/uuid';
import { demand } from '#shared/knowledge/checks';
import type { Clock } from '#shared/time/clock';
import {
  KNOWLEDGE_EVENT_HEADERS,
  type KnowledgeEvent,
  readKnowledgeEnvelope,
  readKnowledgeEvents,
} from './body';
import {
  isPendingList,
  knowledgeApiBase,
  MAX_PENDING_OPERATIONS,
  type OperationJournal,
} from './journal';
import { hasCode } from './strict';

const MAX_REPLY_BYTES = 256_000;
const MAX_STREAM_BYTES = 2_000_000;

export interface KnowledgeLineOptions {
  /** Sends the token of the login that the operations belong to. */
  readonly server: Connection;
  readonly clock: Clock;
  readonly interviewId: string;
  readonly journal: OperationJournal;
  /** Whether that login and this interview still hold; asked before and after every wait. */
  isCurrent(): boolean;
  /** Asked before an operation is closed that the server doesn't know; without it, each may be. */
  mayClose?(): boolean;
  onUnauthorized?(errorCode: string | undefined): void;
}

/** The work of one request for an operation, which may take more than one call. */
export interface OperationRequest {
  readonly signal: AbortSignal;
  /** A newer request for the same operation has taken over. */
  isSuperseded: boolean;
}

/**
 * What every client of knowledge operations stands on: the journal of what is pending, one request
 * at a time for each operation, and calls that believe nothing once the scope has changed.
 */
export class KnowledgeLine {
  readonly #options: KnowledgeLineOptions;
  readonly #pending: Set<string>;
  readonly #running = new Map<string, OperationRequest & { abort(): void }>();
  #isDisposed = false;

  constructor(options: KnowledgeLineOptions) {
    knowledgeApiBase(options.server.base);
    demand(isCanonicalUuid(options.interviewId), 'KNOWLEDGE_SCOPE_INVALID');
    const pending = options.journal.load();
    demand(isPendingList(pending), 'KNOWLEDGE_JOURNAL_INVALID');
    this.#options = options;
    this.#pending = new Set(pending);
  }

  get pending(): ReadonlySet<string> {
    return this.#pending;
  }

  get isFull(): boolean {
    return this.#pending.size >= MAX_PENDING_OPERATIONS;
  }

  get running(): ReadonlyMap<string, OperationRequest> {
    return this.#running;
  }

  get isCurrent(): boolean {
    return !this.#isDisposed && this.#options.isCurrent();
  }

  readonly checkScope = (): void => {
    if (this.isCurrent) return;
    this.dispose();
    throw new Error('KNOWLEDGE_SCOPE_CHANGED');
  };

  /**
   * The journal serves only to find the outcome after a crash. When it can't be written, as on a
   * full disk, somebody in an interview still waits for the answer.
   */
  enter(operationId: string): void {
    try {
      this.#options.journal.add(operationId);
    } catch (error) {
      console.warn('[knowledge] goes on without a journal entry:', error);
    }
    this.#pending.add(operationId);
  }

  settle(operationId: string): void {
    this.#pending.delete(operationId);
    try {
      this.#options.journal.remove(operationId);
    } catch {
      // The entry stays, and a later client reads the same outcome once more.
    }
  }

  async request<Result>(
    operationId: string,
    limitMs: number,
    work: (request: OperationRequest) => Promise<Result>,
  ): Promise<Result> {
    const { clock } = this.#options;
    const older = this.#running.get(operationId);
    if (older) older.isSuperseded = true;
    older?.abort();
    const control = new AbortController();
    const request = { signal: control.signal, isSuperseded: false, abort: () => control.abort() };
    this.#running.set(operationId, request);
    const timer = clock.setTimeout(request.abort, limitMs);
    try {
      return await work(request);
    } finally {
      clock.clearTimeout(timer);
      request.abort();
      if (!request.isSuperseded) this.#running.delete(operationId);
    }
  }

  /** The `data` of a reply. The call's path begins below the interview. */
  async data(call: Call, request: OperationRequest): Promise<unknown> {
    const reply = await this.#open({ ...call, maxBytes: MAX_REPLY_BYTES }, request);
    const envelope = await readKnowledgeEnvelope(reply, this.checkScope);
    demand(envelope.code === 0);
    return envelope.data;
  }

  /**
   * The proof that the server closed an operation without having accepted it. One that it has never
   * heard of is closed now, so that its request can't begin it any more, however late it arrives. One
   * that `wasAccepted` is there, though it can't be found for a moment.
   */
  async closing(path: string, request: OperationRequest, wasAccepted: boolean): Promise<unknown> {
    try {
      return await this.data(get(`${path}/cancellation`), request);
    } catch (error) {
      const isUnknown = !wasAccepted && hasCode(error, 'KNOWLEDGE_NOT_FOUND');
      if (!isUnknown || this.#options.mayClose?.() === false) throw error;
      return this.data(post(`${path}/cancel`, {}), request);
    }
  }

  async events(
    call: Call,
    request: OperationRequest,
    onEvent: (event: KnowledgeEvent) => void,
  ): Promise<void> {
    const reply = await this.#open({ ...call, maxBytes: MAX_STREAM_BYTES }, request);
    await readKnowledgeEvents(reply, onEvent);
  }

  /** The journal keeps its ids for a later client. */
  dispose(): void {
    this.#isDisposed = true;
    for (const request of this.#running.values()) request.abort();
    this.#running.clear();
    this.#pending.clear();
  }

  async #open(call: Call, { signal }: OperationRequest): Promise<RawReply> {
    const { server, interviewId, onUnauthorized } = this.#options;
    this.checkScope();
    const reply = await server
      .open({
        ...call,
        path: at`/knowledge/interviews/${interviewId}` + call.path,
        headers: {
          ...call.headers,
          ...(!(call.body instanceof FormData) && { 'Content-Type': 'application/json' }),
          ...KNOWLEDGE_EVENT_HEADERS,
        },
        redirect: 'error',
        timeoutMs: NO_TIME_LIMIT,
        signal,
      })
      .catch((error: unknown) => {
        demand(!isApiFailure(error, 'aborted'), 'KNOWLEDGE_ABORTED');
        throw error;
      });
    if (reply.ok && this.isCurrent) return reply;
    const refusal = [401, 404].includes(reply.status) ? await reply.failure() : undefined;
    reply.discard();
    this.checkScope();
    if (reply.status === 401) onUnauthorized?.(refusal?.errorCode);
    throw new Error(isMissing(refusal) ? 'KNOWLEDGE_NOT_FOUND' : 'KNOWLEDGE_REQUEST_FAILED');
  }
}
