import { type Clock, sleep } from '#shared/time/clock';
import type { TakeoverInfo } from './takeover';

const BEAT_PERIOD_MS = 15_000;
const BEAT_TIMEOUT_MS = 5000;

/** However fast somebody hits the pause key, the server hears of a switch no more often. */
const EDGE_DEBOUNCE_MS = 3000;

/** The server keeps the number in 32 bits, and the next beat has to fit too. */
const SEQUENCE_LIMIT = 2 ** 31 - 1;

/** What the server made of a beat; nothing at all is an ordinary acknowledgement. */
export interface HeartbeatResult {
  /** The server doesn't understand the edge mark. */
  edgeRejected?: boolean;
  /** The server no longer knows the session. */
  unsupported?: boolean;
  unauthorized?: boolean;
  /** Why the login was refused, if the server has said so. */
  errorCode?: string | undefined;
  takenOver?: TakeoverInfo;
  ended?: boolean;
  /** The session's time is up. */
  expired?: boolean;
  /** The highest number that the server has seen. */
  sequence?: unknown;
}

/** Performs one beat, or fails. The edge mark says that the person switched just now. */
export type SendBeat = (
  sequence: number,
  paused: boolean,
  signal: AbortSignal,
  edge?: true,
) => Promise<HeartbeatResult>;

/** Without a reason, the session's time is up. */
type OnHeartbeatExpired = (
  reason?: 'unauthorized' | 'taken-over' | 'ended',
  takeover?: TakeoverInfo,
) => void;

interface Beat {
  readonly paused: boolean;
  readonly abort: AbortController;
  /** Gives whether the server has acknowledged it. */
  readonly done: Promise<boolean>;
}

/**
 * Tells the server that a session is alive and whether it is paused, and learns from the replies
 * when it is over. The server counts the time between two beats that aren't paused, so a stretch
 * that nobody can vouch for (a lost beat, a sleep) is closed by a paused beat.
 */
export class ActivityHeartbeat {
  /** Why the server has refused the login, for whoever is told that it has. */
  refusalCode: string | undefined;
  readonly #send: SendBeat;
  readonly #onExpired: OnHeartbeatExpired;
  readonly #clock: Clock;

  #stopped = false;
  #inFlight: Beat | undefined;
  #sequence = 0;
  #nextAtMs = 0;
  #desiredPaused = false;
  #lastAckPaused: boolean | undefined;
  /** The next beat of a pulse says "paused", whatever the state. */
  #resetRequired = false;
  /** From a lost beat or a sleep until a paused beat is acknowledged. */
  #gapOpen = false;

  #edgeSupported = true;
  #edgeNext = false;
  #lastEdgeAtMs = Number.NEGATIVE_INFINITY;
  #switches = 0;

  /** The clock has to be one that is never set back. */
  constructor(send: SendBeat, onExpired: OnHeartbeatExpired, clock: Clock) {
    this.#send = send;
    this.#onExpired = onExpired;
    this.#clock = clock;
  }

  /** Sends a beat if one is due. Call it often: the heartbeat has no timer of its own for that. */
  pulse(paused: boolean): void {
    if (this.#stopped) return;
    if (paused !== this.#desiredPaused) {
      this.#desiredPaused = paused;
      this.#resetRequired = true;
      this.#edgeNext = true;
      this.#switches++;
      this.#nextAtMs = this.#nextEdgeAtMs();
    }
    if (this.#inFlight || this.#clock.now() < this.#nextAtMs) return;
    const value = paused || this.#resetRequired;
    const wantsEdge = this.#edgeNext;
    this.#resetRequired = false;
    this.#edgeNext = false;
    void this.#beat(value, wantsEdge);
  }

  /** Completes when the server has had its chance to learn the state. Never fails. */
  async beatNow(paused: boolean, { edge = false } = {}): Promise<void> {
    if (this.#stopped) return;
    if (edge) {
      const thisSwitch = ++this.#switches;
      this.#desiredPaused = paused;
      this.#edgeNext = false;
      const restMs = this.#nextEdgeAtMs() - this.#clock.now();
      if (restMs > 0) {
        this.#nextAtMs = Math.max(this.#nextAtMs, this.#nextEdgeAtMs());
        await sleep(this.#clock, restMs);
        if (thisSwitch !== this.#switches) return;
      }
    }
    while (this.#inFlight) await this.#inFlight.done;
    if (this.#stopped) return;
    this.#desiredPaused = paused;
    this.#resetRequired = false;
    if (!paused && this.#gapOpen) await this.#beat(true, false);
    if (!this.#stopped) await this.#beat(paused, edge);
  }

  /** For a server that takes the session for paused, though it runs. Completes as `beatNow` does. */
  async correct(): Promise<void> {
    while (this.#inFlight) {
      const { paused, done } = this.#inFlight;
      const isTold = await done;
      if (isTold && !paused) return;
    }
    // That pause has closed any gap. Another paused beat would only make the server refuse for longer.
    this.#gapOpen = false;
    await this.beatNow(false);
  }

  /** The computer has slept: the beat in flight is from before, and the next one is due at once. */
  wake(): void {
    this.#nextAtMs = 0;
    this.#openGap();
    this.#dropBeat();
  }

  stop(): void {
    this.#stopped = true;
    this.#dropBeat();
  }

  #nextEdgeAtMs(): number {
    return Math.max(0, this.#lastEdgeAtMs + EDGE_DEBOUNCE_MS);
  }

  #openGap(): void {
    this.#resetRequired = true;
    this.#gapOpen = true;
  }

  #dropBeat(): void {
    const beat = this.#inFlight;
    this.#inFlight = undefined;
    beat?.abort.abort();
  }

  #beat(paused: boolean, wantsEdge: boolean): Promise<boolean> {
    const nowMs = this.#clock.now();
    const isSwitch = this.#lastAckPaused === !paused;
    const edge = wantsEdge && this.#edgeSupported && isSwitch;
    this.#nextAtMs = nowMs + BEAT_PERIOD_MS;
    if (wantsEdge) this.#lastEdgeAtMs = nowMs;

    const abort = new AbortController();
    const done = this.#exchange(paused, edge, abort).then(async (result) => {
      if (this.#inFlight?.abort !== abort) return false;
      this.#inFlight = undefined;
      if (result?.edgeRejected && edge) {
        this.#edgeSupported = false;
        return this.#beat(paused, false);
      }
      if (result) this.#accept(paused, result);
      else this.#openGap();
      return result !== undefined;
    });
    this.#inFlight = { paused, abort, done };
    return done;
  }

  /** Gives nothing for a beat that failed or was called off. */
  async #exchange(paused: boolean, edge: boolean, abort: AbortController) {
    const { signal } = abort;
    const patience = this.#clock.setTimeout(() => abort.abort(), BEAT_TIMEOUT_MS);
    const calledOff = new Promise<undefined>((resolve) => {
      signal.addEventListener('abort', () => resolve(undefined));
    });
    try {
      const reply = this.#send(++this.#sequence, paused, signal, edge || undefined);
      return await Promise.race([calledOff, reply]);
    } catch {
      return undefined;
    } finally {
      this.#clock.clearTimeout(patience);
    }
  }

  #accept(paused: boolean, result: HeartbeatResult): void {
    const { sequence, unauthorized, takenOver, unsupported, ended, expired } = result;
    this.#lastAckPaused = paused;
    if (paused) this.#gapOpen = false;
    if (typeof sequence === 'number' && Number.isInteger(sequence) && sequence < SEQUENCE_LIMIT) {
      this.#sequence = Math.max(this.#sequence, sequence);
    }

    if (!(unauthorized || takenOver || unsupported || ended || expired)) return;
    this.stop();
    this.refusalCode = result.errorCode;
    if (unauthorized) this.#onExpired('unauthorized');
    else if (takenOver) this.#onExpired('taken-over', takenOver);
    else if (unsupported) return;
    else if (ended) this.#onExpired('ended');
    else this.#onExpired();
  }
}
