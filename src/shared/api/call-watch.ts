import type { Clock, TimerHandle } from '#shared/time/clock';
import { ApiFailure } from './failure';
import { NO_TIME_LIMIT, REQUEST_TIMEOUT_MS } from './time-limits';

export interface CallLimits {
  /** From sending to the reply's last byte: `REQUEST_TIMEOUT_MS` unless given. See `NO_TIME_LIMIT`. */
  readonly timeoutMs?: number;
  /** The longest wait for the head of the reply, and for each piece of its body. */
  readonly idleMs?: number;
  readonly signal?: AbortSignal | undefined;
}

/** Keeps one call to its limits and to its caller's signal, from sending to the last byte. */
export class CallWatch {
  readonly #clock: Clock;
  readonly #options: CallLimits;
  readonly #request = new AbortController();
  readonly #deadline: TimerHandle | undefined;
  #failure: ApiFailure | undefined;
  #interrupt: ((failure: ApiFailure) => void) | undefined;

  constructor(clock: Clock, options: CallLimits) {
    this.#clock = clock;
    this.#options = options;
    this.#deadline = this.#failAfter(options.timeoutMs ?? REQUEST_TIMEOUT_MS, 'timeout');
    options.signal?.addEventListener('abort', this.callOff);
    if (options.signal?.aborted) this.callOff();
  }

  /** Ends the request on the wire once the call has failed. */
  get signal(): AbortSignal {
    return this.#request.signal;
  }

  /** Waits for one thing from the network. Whatever goes wrong comes out as an `ApiFailure`. */
  async waitFor<Arrival>(ask: () => Promise<Arrival>): Promise<Arrival> {
    this.check();
    const idle = this.#failAfter(this.#options.idleMs ?? NO_TIME_LIMIT, 'idle');
    try {
      return await new Promise((resolve, reject) => {
        this.#interrupt = reject;
        ask().then(resolve, reject);
      });
    } catch (cause) {
      throw this.#failure ?? this.fail(new ApiFailure('network', { cause }));
    } finally {
      if (idle !== undefined) this.#clock.clearTimeout(idle);
    }
  }

  check(): void {
    if (this.#failure) throw this.#failure;
  }

  readonly callOff = (): void => {
    this.fail(new ApiFailure('aborted'));
  };

  /** The first failure is the one that counts. */
  fail(failure: ApiFailure): ApiFailure {
    this.#failure ??= failure;
    this.finish();
    this.#interrupt?.(this.#failure);
    this.#request.abort();
    return this.#failure;
  }

  finish(): void {
    if (this.#deadline !== undefined) this.#clock.clearTimeout(this.#deadline);
    this.#options.signal?.removeEventListener('abort', this.callOff);
  }

  #failAfter(limitMs: number, kind: 'timeout' | 'idle'): TimerHandle | undefined {
    if (limitMs === NO_TIME_LIMIT) return undefined;
    return this.#clock.setTimeout(() => this.fail(new ApiFailure(kind)), limitMs);
  }
}
