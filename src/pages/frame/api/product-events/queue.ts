import type { ProductEvent, ProductEventBatch } from '#shared/api/system';
import type { PageStorage } from '#shared/base/page-storage';
import { type Clock, every } from '#shared/time/clock';
import {
  PRODUCT_EVENT_BATCH_MAX,
  type ProductEventName,
  type ProductEventProps,
  sanitizeProductEvent,
} from './schema';

const FLUSH_MS = 30_000;

/** Told once for each user of this computer, however often they happen. */
const FIRST_ONLY: readonly ProductEventName[] = [
  'practice.first_completed',
  'interview.first_started',
];

interface ProductEventQueueOptions {
  send(batch: ProductEventBatch): Promise<unknown>;
  /** Nobody's events are nobody's business: without a user they are dropped. */
  userId(): string | null;
  platform(): ProductEventBatch['platform'];
  appVersion(): Promise<string>;
  /** Runs something whenever the page may be about to end. */
  beforePageEnds(run: () => void): void;
  readonly storage: PageStorage;
  readonly clock: Clock;
}

/** Gathers what happens and sends it now and then. A batch that doesn't get through is lost. */
export class ProductEventQueue {
  readonly #options: ProductEventQueueOptions;
  #events: ProductEvent[] = [];
  /** Whose events wait. */
  #owner: string | null = null;
  #isSending = false;
  #isStarted = false;

  constructor(options: ProductEventQueueOptions) {
    this.#options = options;
  }

  /** For tests. */
  get pending(): number {
    return this.#events.length;
  }

  track<Name extends ProductEventName>(
    name: Name,
    ...[props]: object extends ProductEventProps<Name> ? [] : [ProductEventProps<Name>]
  ): void {
    const { clock } = this.#options;
    const user = this.#followUser();
    if (user === null || (FIRST_ONLY.includes(name) && this.#wasTold(user, name))) return;
    const event = sanitizeProductEvent({ name, at: clock.now(), props: { ...props } });
    if (!event) return;
    this.#events.push(event);
    this.#start();
    if (this.#events.length >= PRODUCT_EVENT_BATCH_MAX) void this.flush();
  }

  async flush(): Promise<void> {
    this.#followUser();
    if (this.#isSending || this.#events.length === 0) return;
    const { send, platform, appVersion } = this.#options;
    this.#isSending = true;
    const events = this.#events.splice(0, PRODUCT_EVENT_BATCH_MAX);
    try {
      await send({ platform: platform(), appVersion: await appVersion(), events });
    } catch {
      // Statistics are worth no second try.
    } finally {
      this.#isSending = false;
    }
  }

  /** A batch goes out under the login of its moment, so what a former user has left is dropped. */
  #followUser(): string | null {
    const user = this.#options.userId();
    if (user !== this.#owner) this.#events = [];
    this.#owner = user;
    return user;
  }

  #start(): void {
    if (this.#isStarted) return;
    this.#isStarted = true;
    const { clock, beforePageEnds } = this.#options;
    every(clock, FLUSH_MS, () => void this.flush());
    beforePageEnds(() => void this.flush());
  }

  #wasTold(userId: string, name: ProductEventName): boolean {
    const { storage } = this.#options;
    const key = `qv-product-first:${userId}:${name}`;
    try {
      if (storage.getItem(key) !== null) return true;
      storage.setItem(key, '1');
    } catch {
      // Told twice is better than never.
    }
    return false;
  }
}
