import type { Clock } from '#shared/time/clock';
import { hasCode } from '../answers/strict';
import { demand } from '../checks';
import type { KnowledgeManagementClient, ManagementRecovery } from './client';
import type { ManagementReceipt } from './journal';

/** Every window asks by itself, for up to 200 entries: so they stay below the server's rate limit. */
const REQUEST_SPACING_MS = 2000;

export type KnowledgeRecoveryItem = { readonly receipt: ManagementReceipt } & (
  | { readonly state: 'PENDING' | 'COMPLETE'; readonly result: ManagementRecovery['result'] }
  /** "UNKNOWN": the server has no record of it. "ERROR": the pass stopped here. */
  | { readonly state: 'NOT_CHECKED' | 'UNKNOWN' | 'ERROR'; readonly result?: never }
);

type StopReason = 'JOURNAL' | 'SCOPE_CHANGED' | 'RATE_LIMITED' | 'REQUEST_FAILED';

export interface KnowledgeRecoverySnapshot {
  readonly phase: 'IDLE' | 'CHECKING' | 'DONE' | 'STOPPED';
  readonly items: readonly KnowledgeRecoveryItem[];
  readonly error: StopReason | null;
}

interface RunnerOptions {
  readonly client: Pick<
    KnowledgeManagementClient,
    'pendingOperations' | 'recoverOperation' | 'acknowledgeOperation' | 'dispose'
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

/** Asks for the outcome of each journaled write, one at a time. It never sends a write again. */
export class KnowledgeRecoveryRunner {
  readonly #options: RunnerOptions;
  #isDisposed = false;
  #running: Promise<void> | undefined;
  #lastRequestAtMs = Number.NEGATIVE_INFINITY;
  #endWait: (() => void) | undefined;

  constructor(options: RunnerOptions) {
    this.#options = options;
  }

  /** Begins a pass, or joins the work under way. What goes wrong is told by the snapshot. */
  run(): Promise<void> {
    return this.#running ?? this.#occupy(this.#scan());
  }

  /** Takes a finished write off the journal, and goes through the rest. */
  async acknowledge(operationId: string): Promise<void> {
    this.#check();
    demand(!this.#running, 'KNOWLEDGE_RECOVERY_BUSY');
    const work = async (): Promise<void> => {
      await this.#awaitTurn();
      await this.#options.client.acknowledgeOperation(operationId);
      this.#check();
      await this.#scan();
    };
    return this.#occupy(work());
  }

  dispose(): void {
    if (this.#isDisposed) return;
    this.#isDisposed = true;
    this.#endWait?.();
    this.#options.client.dispose();
  }

  #occupy(work: Promise<void>): Promise<void> {
    const ended = work.finally(() => {
      this.#running = undefined;
    });
    // Who only joins an acknowledgement doesn't hear of its failure.
    this.#running = ended.catch(() => {});
    return ended;
  }

  async #scan(): Promise<void> {
    let items: readonly KnowledgeRecoveryItem[];
    try {
      items = this.#options.client
        .pendingOperations()
        .map((receipt) => ({ receipt, state: 'NOT_CHECKED' }));
    } catch {
      return this.#publish({ phase: 'STOPPED', items: [], error: 'JOURNAL' });
    }
    this.#publish({ phase: 'CHECKING', items, error: null });

    for (const [index, { receipt }] of items.entries()) {
      try {
        items = items.with(index, await this.#ask(receipt));
      } catch (failure) {
        return this.#publish(stoppedBy(failure, items.with(index, { receipt, state: 'ERROR' })));
      }
      this.#publish({ phase: 'CHECKING', items, error: null });
    }
    this.#publish({ phase: 'DONE', items, error: null });
  }

  async #ask(receipt: ManagementReceipt): Promise<KnowledgeRecoveryItem> {
    await this.#awaitTurn();
    try {
      const { result, terminal } = await this.#options.client.recoverOperation(receipt.operationId);
      return { receipt, state: terminal ? 'COMPLETE' : 'PENDING', result };
    } catch (failure) {
      if (hasCode(failure, 'KNOWLEDGE_HTTP_404')) return { receipt, state: 'UNKNOWN' };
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
    if (!this.#isDisposed) this.#options.onChange(snapshot);
  }
}
