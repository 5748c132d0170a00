/*
 * Carries operations from their creation through streaming, recovery and cancellation, and
 * publishes each change of their snapshots. A creation enters the journal first, then opens a
 * stream whose events pass an order check before they touch the snapshot. A recovery or
 * cancellation reads a status or a proof of non-acceptance instead, and both ways end in the same
 * methods that settle the operation. The line below owns the journal, the timers and the rule of
 * one request per operation; this class owns the snapshots. After a wait, scope and request are
 * checked again before anything is changed.
 */
import { at, get, type HeaderMap, post } from '#shared/api/call';
import { isCanonicalUuid } from '#shared/base/uuid';
import { demand } from '#shared/knowledge/checks';
import { t } from '#shared/text/i18n';
import { EventOrder, type KnowledgeEvent } from './body';
import { MAX_PENDING_OPERATIONS } from './journal';
import { KnowledgeLine, type KnowledgeLineOptions, type OperationRequest } from './line';
import type { KnowledgeOperationSnapshot } from './snapshot';
import {
  isTerminal,
  type OperationKind,
  type OperationStatus,
  readUnacceptedCancellation,
  type StatusReader,
} from './status';
import { hasCode, knowledgeObject } from './strict';

/**
 * One timer for the whole stream from request to end, not a limit on the silence between two
 * events.
 */
const STREAM_LIMIT_MS = 120_000;

/** For a recovery or a cancellation, both of its calls together. */
const REQUEST_LIMIT_MS = 10_000;

const MAX_BLOCKED_MESSAGE_CHARS = 200;

export interface KnowledgeRequestOptions<Status> extends KnowledgeLineOptions {
  /** Hears every change at once and in order, each as a copy of its own. */
  onChange(snapshot: KnowledgeOperationSnapshot<Status>): void;
  /**
   * Has to give a UUID that isn't held yet. It is lowercased before the check, and anything else
   * makes the start throw with nothing journaled.
   */
  newOperationId(): string;
}

/** What sets one family of operations apart from the others. */
export interface KnowledgeRequestCodec<Status> {
  readonly resource: 'generations' | 'expansions' | 'screenshot-regenerations';
  readonly kind: OperationKind;
  /**
   * Also run on statuses it has itself returned, whenever a snapshot is copied, so it must accept
   * its own output.
   */
  readonly parse: StatusReader<Status>;
}

export interface StartedOperation<Status> {
  operationId: string;
  /** The snapshot when the stream is over, however it went. Fails only when the scope changes. */
  completion: Promise<KnowledgeOperationSnapshot<Status>>;
}

interface Creation<Status> {
  readonly input: object;
  /** What the operation is created under, where that is not the interview itself. */
  readonly parentPath?: string;
  readonly headers?: HeaderMap;
  /** Whether a status repeats what was asked for. */
  readonly echoes?: (status: Status) => boolean;
}

interface Operation<Status> {
  /**
   * Changed in place: the reference is fixed, but its members move with each publication, so code
   * that keeps it across a wait sees the latest phase.
   */
  readonly snapshot: KnowledgeOperationSnapshot<Status>;
  /** Unknown for an operation that an earlier run began. */
  readonly echoes?: Creation<Status>['echoes'];
}

/**
 * Runs the operations of one family for one interview. Each has an id made here and journaled before
 * anything is sent, so whatever goes wrong later leaves it "RECOVERABLE" and never begun twice.
 */
export class KnowledgeRequestClient<Status extends OperationStatus> {
  readonly #options: KnowledgeRequestOptions<Status>;
  readonly #codec: KnowledgeRequestCodec<Status>;
  readonly #line: KnowledgeLine;
  /**
   * Holds the pending operations and, until room is needed, settled ones whose outcome can still
   * be asked for. The order of insertion decides which of those goes first.
   */
  readonly #operations = new Map<string, Operation<Status>>();

  constructor(options: KnowledgeRequestOptions<Status>, codec: KnowledgeRequestCodec<Status>) {
    this.#options = options;
    this.#codec = codec;
    this.#line = new KnowledgeLine(options);
    // What an earlier run left behind starts as RECOVERABLE. The listener isn't told; the ids can
    // be had from `pendingOperationIds`.
    for (const operationId of this.#line.pending) this.#hold(operationId, 'RECOVERABLE');
  }

  snapshot(operationId: string): KnowledgeOperationSnapshot<Status> | undefined {
    this.#line.checkScope();
    const operation = this.#operations.get(operationId);
    return operation && this.#copyOf(operation);
  }

  pendingOperationIds(): string[] {
    this.#line.checkScope();
    return [...this.#line.pending];
  }

  /** Reads what became of an operation, and closes one that never reached the server. It begins none. */
  async recover(operationId: string): Promise<KnowledgeOperationSnapshot<Status>> {
    this.#line.checkScope();
    const operation = this.#operations.get(operationId);
    // Unlike a cancellation, a recovery doesn't take over from a running request: it is refused
    // until that one is done.
    demand(operation && !this.#line.running.has(operationId), 'KNOWLEDGE_RECOVERY_UNAVAILABLE');
    return this.#request(operation, REQUEST_LIMIT_MS, async (request) => {
      try {
        this.#applyStatus(operation, await this.#read(operation, request));
      } catch (error) {
        // Only the server's word that it doesn't know the operation leads on to closing it. After
        // any other failure the outcome stays open.
        if (!hasCode(error, 'KNOWLEDGE_NOT_FOUND')) throw error;
        // A generation is known only from the server, so having one proves that the operation was
        // accepted, and `closing` then won't ask to cancel it.
        const wasAccepted = operation.snapshot.generationId !== undefined;
        const receipt = await this.#line.closing(this.#pathOf(operation), request, wasAccepted);
        this.#checkLive(request);
        this.#applyUnaccepted(operation, receipt);
      }
    });
  }

  /**
   * Takes over from a running stream, which is marked superseded and aborted without publishing
   * anything more. The completion of that stream may therefore resolve while the phase is still
   * CANCELING. An operation that has already ended is returned as it is, with no call.
   */
  async cancel(operationId: string): Promise<KnowledgeOperationSnapshot<Status>> {
    this.#line.checkScope();
    const operation = this.#operations.get(operationId);
    demand(operation, 'KNOWLEDGE_OPERATION_INVALID');
    if (isTerminal(operation.snapshot.phase)) return this.#copyOf(operation);
    this.#publish(operation, { phase: 'CANCELING' });
    return this.#request(operation, REQUEST_LIMIT_MS, async (request) => {
      const call = post(`${this.#pathOf(operation)}/cancel`, {});
      const receipt = knowledgeObject(await this.#line.data(call, request));
      this.#checkLive(request);
      demand(receipt.operationId === operationId && isTerminal(receipt.state));
      // The two members must agree: COMPLETED goes with false, CANCELED with true.
      demand(receipt.canceled === (receipt.state === 'CANCELED'));
      // The mere presence of the member decides, whatever its value. Without it the receipt tells
      // only the state, so the full status is read with a second call under the same time limit.
      if ('unaccepted' in receipt) this.#applyUnaccepted(operation, receipt);
      else this.#applyStatus(operation, await this.#read(operation, request));
    });
  }

  dispose(): void {
    // The line goes first: it aborts the running requests, whose completions then reject because
    // the scope is gone.
    this.#line.dispose();
    this.#operations.clear();
  }

  /**
   * Throws at once when the journal is full or the id is unfit; once the request is under way,
   * failures show in the completion. The journal entry comes before the request, so that a crash
   * in between leaves an id to look up.
   */
  protected start(creation: Creation<Status>): StartedOperation<Status> {
    this.#line.checkScope();
    demand(!this.#line.isFull, 'KNOWLEDGE_RECOVERY_REQUIRED');
    const operationId = this.#options.newOperationId().toLowerCase();
    const isNew = isCanonicalUuid(operationId) && !this.#operations.has(operationId);
    demand(isNew, 'KNOWLEDGE_OPERATION_INVALID');
    this.#line.enter(operationId);
    // Runs before the new operation is held, so that the map has room for it and the new one can't
    // be a candidate.
    this.#evictSettled();
    const operation = this.#hold(operationId, 'REQUESTING', creation.echoes);
    // An empty change, since the phase was set when the operation was held; this only lets the
    // listener hear of REQUESTING.
    this.#publish(operation, {});

    const { input, parentPath = '', headers = {} } = creation;
    // The id comes after the spread, so an `operationId` in the input can't replace the one that
    // was journaled.
    const call = post(
      `${parentPath}/${this.#codec.resource}`,
      { ...input, operationId },
      { headers },
    );
    const completion = this.#request(operation, STREAM_LIMIT_MS, async (request) => {
      const order = new EventOrder(operationId);
      await this.#line.events(call, request, (event) => {
        // Events go on arriving over many waits, and a cancellation may have taken over between
        // two of them.
        this.#checkLive(request);
        this.#applyEvent(operation, order, event);
      });
      this.#checkLive(request);
      // A stream can stop cleanly without a final event, for example right after the acceptance.
      // That counts as a failure and leaves the operation to be recovered.
      demand(order.hasEnded, 'KNOWLEDGE_INCOMPLETE_STREAM');
    });
    return { operationId, completion };
  }

  #hold(
    operationId: string,
    phase: 'REQUESTING' | 'RECOVERABLE',
    echoes?: Creation<Status>['echoes'],
  ): Operation<Status> {
    const operation = {
      snapshot: { operationId, phase, status: null, provisionalText: '' },
      echoes,
    };
    this.#operations.set(operationId, operation);
    return operation;
  }

  /**
   * Drops settled operations, oldest first, until the map is below the limit. Those still pending
   * or running stay even if that leaves it too large.
   */
  #evictSettled(): void {
    const { pending, running } = this.#line;
    for (const id of this.#operations.keys()) {
      if (this.#operations.size < MAX_PENDING_OPERATIONS) return;
      if (!pending.has(id) && !running.has(id)) this.#operations.delete(id);
    }
  }

  /**
   * Failures of the work don't reject: they are published as RECOVERABLE and the snapshot is
   * returned. An operation that has already ended keeps its phase, so a stream that breaks after
   * its COMPLETED state stays completed. A superseded request publishes nothing, because the newer
   * one now speaks for the operation. Only a changed scope makes the result reject.
   */
  async #request(
    operation: Operation<Status>,
    limitMs: number,
    work: (request: OperationRequest) => Promise<void>,
  ): Promise<KnowledgeOperationSnapshot<Status>> {
    const { snapshot } = operation;
    await this.#line.request(snapshot.operationId, limitMs, (request) =>
      work(request).catch(() => {
        if (!this.#line.isCurrent || request.isSuperseded) return;
        this.#publish(operation, isTerminal(snapshot.phase) ? {} : { phase: 'RECOVERABLE' });
      }),
    );
    this.#line.checkScope();
    return this.#copyOf(operation);
  }

  async #read(operation: Operation<Status>, request: OperationRequest) {
    const data = await this.#line.data(get(this.#pathOf(operation)), request);
    this.#checkLive(request);
    return data;
  }

  #applyEvent(operation: Operation<Status>, order: EventOrder, event: KnowledgeEvent): void {
    const step = order.take(event);
    demand(step.kind !== 'out of order');
    if (step.kind === 'accepted') {
      this.#publish(operation, { generationId: step.generationId, phase: 'STREAMING' });
    } else if (step.kind === 'text') {
      this.#publish(operation, { provisionalText: operation.snapshot.provisionalText + step.text });
    } else if (step.kind === 'state') {
      this.#applyStatus(operation, event.status);
    } else {
      // Checked before the blocking is looked at, so a failure in an unknown form can't take back
      // text that has been shown.
      demand(event.code === 'ANSWER_GENERATION_FAILED' && event.readStatus === true);
      // The event doesn't settle anything: the operation stays in the journal, and a recovery has
      // to read the final status.
      this.#publish(operation, { phase: 'RECOVERABLE', ...blockingOf(event) });
    }
  }

  #applyStatus(operation: Operation<Status>, value: unknown): void {
    const { operationId, generationId } = operation.snapshot;
    // The generation known so far goes along, so that a status of another generation can be
    // refused.
    const status = this.#codec.parse(value, operationId, generationId);
    demand(operation.echoes?.(status) ?? true);
    // Settled before it is published, so a listener that begins another operation on hearing the
    // end no longer finds this one counted as pending.
    if (isTerminal(status.state)) this.#line.settle(operationId);
    // A status that hasn't ended, such as DISPATCHED, still gives RECOVERABLE, because no stream
    // will bring the rest. Only COMPLETED empties the provisional text, as the status then holds
    // the answer; FAILED keeps what had streamed.
    this.#publish(operation, {
      generationId: status.generationId,
      status,
      phase: isTerminal(status.state) ? status.state : 'RECOVERABLE',
      ...(status.state === 'COMPLETED' && { provisionalText: '' }),
    });
  }

  /** Believed only of an operation that the server has never been seen to accept. */
  #applyUnaccepted(operation: Operation<Status>, value: unknown): void {
    const { operationId, generationId, status } = operation.snapshot;
    const receipt = knowledgeObject(value);
    const isClosed =
      receipt.operationId === operationId &&
      receipt.state === 'CANCELED' &&
      receipt.canceled === true;
    demand(isClosed && !generationId && !status, 'KNOWLEDGE_CANCELLATION_INVALID');
    // The proof is read against this operation, this interview and this family, so one issued for
    // another can't close it.
    const unacceptedCancellation = readUnacceptedCancellation(
      receipt.unaccepted,
      operationId,
      this.#options.interviewId,
      this.#codec.kind,
    );
    this.#line.settle(operationId);
    this.#publish(operation, { unacceptedCancellation, phase: 'CANCELED', provisionalText: '' });
  }

  /**
   * The snapshot changes before the scope is checked, so after a change of scope the listener
   * hears nothing. The listener runs inside this call; if it throws while a request is at work,
   * that counts as a failure of the request.
   */
  #publish(operation: Operation<Status>, change: Partial<Operation<Status>['snapshot']>): void {
    Object.assign(operation.snapshot, change);
    this.#line.checkScope();
    this.#options.onChange(this.#copyOf(operation));
  }

  /**
   * The status is parsed anew and the proof spread into a new object, so that a listener doesn't
   * share them with the held snapshot.
   */
  #copyOf({ snapshot }: Operation<Status>): KnowledgeOperationSnapshot<Status> {
    const { operationId, generationId, status, unacceptedCancellation: proof } = snapshot;
    return {
      ...snapshot,
      status: status && this.#codec.parse(status, operationId, generationId),
      ...(proof && { unacceptedCancellation: { ...proof } }),
    };
  }

  #checkLive(request: OperationRequest): void {
    this.#line.checkScope();
    // This code never reaches a caller: a superseded request swallows its own failure.
    demand(!request.isSuperseded, 'KNOWLEDGE_SUPERSEDED');
  }

  /**
   * A parent path counts only at creation. Afterwards an operation is addressed by its id directly
   * below the interview.
   */
  #pathOf({ snapshot }: Operation<Status>): string {
    return at`/${this.#codec.resource}/${snapshot.operationId}`;
  }
}

/** What had streamed of a refused answer is taken back. */
function blockingOf({ errorCode, message }: KnowledgeEvent) {
  if (errorCode !== 'CONTENT_BLOCKED') return {};
  const said = typeof message === 'string' ? message.slice(0, MAX_BLOCKED_MESSAGE_CHARS) : '';
  // An empty message and one that isn't a string both end up as the fixed sentence.
  return { provisionalText: '', blockedMessage: said || t('system.answer.contentBlocked') };
}
