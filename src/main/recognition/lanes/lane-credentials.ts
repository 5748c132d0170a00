import {
  type CredentialsReason,
  DEFAULT_STT_POLICY,
  modelOf,
  type SttCredentials,
  type SttPolicy,
} from '#shared/recognition/credentials';
import { systemClock } from '../../time/system-clock';
import type { LaneContext } from './context';
import type { Engine } from './lane-usage';

/** Credentials that are about to expire would do so in the middle of a handshake. */
const CREDENTIALS_SAFETY_MS = 30_000;

/** Both times are of the lane's clock. */
export interface CachedCredentials {
  readonly credentials: SttCredentials;
  readonly issuedAt: number;
  readonly validUntil: number;
}

/** A lane's latest credentials, and what follows from them. */
export class LaneCredentials {
  engine: Engine = { provider: 'stream-a', model: 'unknown' };
  policy: Readonly<SttPolicy> = DEFAULT_STT_POLICY;
  /** For good: a lane never fails back. */
  hasFailedOver = false;

  readonly #context: LaneContext;
  #cache: CachedCredentials | undefined;

  constructor(context: LaneContext) {
    this.#context = context;
  }

  /** A start, a resume and a failover always ask the server anew. */
  reusableFor(reason: CredentialsReason): CachedCredentials | undefined {
    if (reason !== 'reconnect' && reason !== 'renew') return undefined;
    return this.#cache && this.#context.clock.now() < this.#cache.validUntil
      ? this.#cache
      : undefined;
  }

  /** Changes nothing: the reply may no longer be wanted when it comes. */
  async request(reason: CredentialsReason): Promise<CachedCredentials> {
    const { channel, clock, options } = this.#context;
    const credentials = await options.credentials(
      channel,
      this.hasFailedOver ? 'failover' : reason,
    );
    const lifeMs = credentials.localExpiryMs - (options.wallClock ?? systemClock.now)();
    const issuedAt = clock.now();
    return { credentials, issuedAt, validUntil: issuedAt + lifeMs - CREDENTIALS_SAFETY_MS };
  }

  adopt(entry: CachedCredentials): void {
    this.cache(entry);
    this.policy = entry.credentials.policy;
    this.engine = { provider: entry.credentials.provider, model: modelOf(entry.credentials) };
  }

  cache(entry: CachedCredentials): void {
    this.#cache = entry;
  }

  drop(): void {
    this.#cache = undefined;
  }
}
