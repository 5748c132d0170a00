import type { Clock } from '#shared/time/clock';
import { hasCode } from '../answers/strict';
import { demand } from '../checks';
import type { KnowledgeManagementClient } from './client';
import type { ManagementReceipt } from './journal';

/** Every window asks by itself, for up to 200 entries: so they stay below the server's rate limit. */
const REQUEST_SPACING_MS = 2000;

export interface KnowledgeRecoveryItem {
  readonly receipt: ManagementReceipt;
  /**
   * "PENDING": it is still arriving at the server. "UNKNOWN": the server has no record of it.
   * "ERROR": the pass stopped here.
   */
  readonly state: 'NOT_CHECKED' | 'PENDING' | 'UNKNOWN' | 'ERROR';
}

type StopReason = 'JOURNAL' | 'SCOPE_CHANGED' | 'RATE_LIMITED' | 'REQUEST_FAILED';

export interface KnowledgeRecoverySnapshot {
  readonly phase: 'IDLE' | 'CHECKING' | 'DONE' | 'STOPPED';
  readonly items: readonly KnowledgeRecoveryItem[];
  readonly error: StopReason | null;
}

interface RunnerOptions {
  readonly client: Pick<
    KnowledgeManagementClient,
    'pendingOperations' | 'recoverOperation' | 'forgetOperation' | 'dispose'
  >;
  readonly clock: Clock;
  onChange(snapshot: KnowledgeRecoverySnapshot): void;
}

export const emptyKnowledgeRecovery: KnowledgeRecoverySnapshot = {
  phase: 'IDLE',
  items: [],
  error: null,
};

export function stoppedBy(
  failure: unknown,
  items: readonly KnowledgeRecoveryItem[] = [],
): KnowledgeRecoverySnapshot {
  if (hasCode(failure, 'KNOWLEDGE_SCOPE_CHANGED')) {
    return { phase: 'STOPPED', items: [], error: 'SCOPE_CHANGED' };
  }
  const error = hasCode(failure, 'KNOWLEDGE_HTTP_429') ? 'RATE_LIMITED' : 'REQUEST_FAILED';
  return { phase: 'STOPPED', items, error };
}

/**
 * Asks for the outcome of each journaled write, one at a time. Those that the server has leave the
 * journal and the list. It never sends a write again.
 */
export class KnowledgeRecoveryRunner {
  readonly #options: RunnerOptions;
  #isDisposed = false;
  #shown = emptyKnowledgeRecovery;
  #pass = Promise.resolve();
  #lastRequestAtMs = Number.NEGATIVE_INFINITY;
  #endWait: (() => void) | undefined;

  constructor(options: RunnerOptions) {
    this.#options = options;
  }

  /**
   * Begins a pass, or has the one under way ask about the writes that have failed meanwhile. What goes
   * wrong is told by the snapshot.
   */
  run(): Promise<void> {
    const isUnderWay = this.#isChecking;
    const shown = isUnderWay ? this.#shown.items : [];
    const isNew = ({ operationId }: ManagementReceipt): boolean =>
      shown.every(({ receipt }) => receipt.operationId !== operationId);
    try {
      const added = this.#options.client
        .pendingOperations()
        .filter(isNew)
        .map((receipt) => ({ receipt, state: 'NOT_CHECKED' as const }));
      this.#publish({ phase: 'CHECKING', items: [...shown, ...added], error: null });
    } catch {
      if (!isUnderWay) this.#publish({ phase: 'STOPPED', items: [], error: 'JOURNAL' });
    }
    if (!isUnderWay) this.#pass = this.#askAll();
    return this.#pass;
  }

  /** Takes a write off the journal that never got to the server. */
  forget(receipt: ManagementReceipt): void {
    this.#check();
    demand(!this.#isChecking, 'KNOWLEDGE_RECOVERY_BUSY');
    this.#options.client.forgetOperation(receipt);
    const items = this.#shown.items.filter((item) => item.receipt !== receipt);
    this.#publish({ ...this.#shown, items });
  }

  dispose(): void {
    if (this.#isDisposed) return;
    this.#isDisposed = true;
    this.#endWait?.();
    this.#options.client.dispose();
  }

  get #isChecking(): boolean {
    return this.#shown.phase === 'CHECKING';
  }

  async #askAll(): Promise<void> {
    while (this.#isChecking && !this.#isDisposed) {
      const next = this.#shown.items.find(({ state }) => state === 'NOT_CHECKED');
      if (!next) return this.#publish({ ...this.#shown, phase: 'DONE' });
      try {
        const state = await this.#ask(next.receipt);
        this.#publish({ ...this.#shown, items: this.#itemsWith(next, state) });
      } catch (failure) {
        this.#publish(stoppedBy(failure, this.#itemsWith(next, 'ERROR')));
      }
    }
  }

  #itemsWith(
    { receipt }: KnowledgeRecoveryItem,
    state: KnowledgeRecoveryItem['state'] | undefined,
  ): readonly KnowledgeRecoveryItem[] {
    return this.#shown.items.flatMap((item) => {
      if (item.receipt !== receipt) return item;
      return state ? { receipt, state } : [];
    });
  }

  /** Gives nothing for a write that is done. */
  async #ask(receipt: ManagementReceipt): Promise<KnowledgeRecoveryItem['state'] | undefined> {
    await this.#awaitTurn();
    try {
      await this.#options.client.recoverOperation(receipt);
      return undefined;
    } catch (failure) {
      if (hasCode(failure, 'KNOWLEDGE_OPERATION_UNKNOWN')) return 'UNKNOWN';
      if (hasCode(failure, 'KNOWLEDGE_OPERATION_PENDING')) return 'PENDING';
      throw failure;
    }
  }

  async #awaitTurn(): Promise<void> {
    const { clock } = this.#options;
    // A system clock that was set back makes no wait longer.
    const waitMs = REQUEST_SPACING_MS - Math.max(clock.now() - this.#lastRequestAtMs, 0);
    if (waitMs > 0 && !this.#isDisposed) {
      await new Promise<void>((resolve) => {
        const timer = clock.setTimeout(resolve, waitMs);
        this.#endWait = () => {
          clock.clearTimeout(timer);
          resolve();
        };
      });
    }
    this.#check();
    this.#lastRequestAtMs = clock.now();
  }

  #check(): void {
    demand(!this.#isDisposed, 'KNOWLEDGE_SCOPE_CHANGED');
  }

  #publish(snapshot: KnowledgeRecoverySnapshot): void {
    if (this.#isDisposed) return;
    this.#shown = snapshot;
    this.#options.onChange(snapshot);
  }
}
