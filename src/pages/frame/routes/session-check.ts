import {
  AUTH_PROBE_MAX_WAIT_MS,
  AUTH_PROBE_RETRY_MS,
  type AuthProbe,
  runAuthProbe,
} from '#shared/session/auth-probe';
import type { Clock, TimerHandle } from '#shared/time/clock';

/**
 * Asks the server once whether the stored session still counts: after each start and each login.
 * Nobody waits for it longer than a slow server deserves.
 */
export class SessionCheck {
  readonly #session: AuthProbe;
  readonly #clock: Clock;
  #passed = false;
  #retry: TimerHandle | undefined;

  constructor(session: AuthProbe, clock: Clock) {
    this.#session = session;
    this.#clock = clock;
  }

  /** Whether people may come in; later gates don't ask again. */
  get passed(): boolean {
    return this.#passed;
  }

  /** Checks the session unless that is done, and says when people may come in. Gives the end. */
  run(onPassed: () => void): () => void {
    if (this.#passed) {
      onPassed();
      return () => {};
    }
    const pass = (): void => {
      this.#passed = true;
      onPassed();
    };
    const patience = this.#clock.setTimeout(pass, AUTH_PROBE_MAX_WAIT_MS);
    let wanted = true;
    const stop = (): void => {
      wanted = false;
      this.#clock.clearTimeout(patience);
    };
    void runAuthProbe(this.#session).then((outcome) => {
      if (!wanted) return;
      stop();
      // The session store has signed out then, and everybody sees it there.
      if (outcome === 'signed-out') return;
      pass();
      if (outcome === 'kept') this.#askAgainLater();
    });
    return stop;
  }

  /** The next person to sign in is checked anew. */
  forget(): void {
    this.#passed = false;
    if (this.#retry !== undefined) this.#clock.clearTimeout(this.#retry);
    this.#retry = undefined;
  }

  /** The answer changes nothing here, but a refusal signs out. */
  #askAgainLater(): void {
    this.#retry ??= this.#clock.setTimeout(() => {
      this.#retry = undefined;
      if (this.#session.isLoggedIn()) void runAuthProbe(this.#session);
    }, AUTH_PROBE_RETRY_MS);
  }
}
