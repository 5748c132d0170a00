/*
 * Turns a sentence of the interviewer into a screen capture. The trigger is off, listening or
 * counting, and `hear` acts only while listening, so a second sentence cannot start a second
 * countdown. A countdown ends in one of three ways: it fires and captures, it is cancelled, or the
 * interview ends. Only firing starts the cooldown.
 */
import { randomUUID } from 'node:crypto';
import type { ScreenshotPrefs } from '#shared/prefs/prefs';
import type { Clock, TimerHandle } from '#shared/time/clock';
import type { Notify } from './capture-context';
import { triggeringPhrase } from './trigger-phrases';

interface AutoTriggerOptions {
  readonly clock: Clock;
  readonly prefs: () => ScreenshotPrefs;
  readonly isFloatingVisible: () => boolean;
  readonly notify: Notify;
  readonly capture: () => void;
}

type TriggerState =
  | { kind: 'off' }
  | { kind: 'listening' }
  | { kind: 'counting'; requestId: string; timer: TimerHandle };

/** Captures the screen when the interviewer points to it, after a countdown that can be cancelled. */
export class AutoTrigger {
  readonly #options: AutoTriggerOptions;
  #state: TriggerState = { kind: 'off' };
  /**
   * Minus infinity makes the time since the last capture infinite, so the first sentence passes
   * any finite cooldown.
   */
  #lastFiredAtMs = Number.NEGATIVE_INFINITY;

  constructor(options: AutoTriggerOptions) {
    this.#options = options;
  }

  setInterviewActive(active: boolean): void {
    if (active) {
      // Repeating the call during an interview leaves a running countdown alone.
      if (this.#state.kind === 'off') this.#state = { kind: 'listening' };
      return;
    }
    // The timer must go with the state, or it would still capture after the interview. The
    // floating window is not told here.
    if (this.#state.kind === 'counting') this.#options.clock.clearTimeout(this.#state.timer);
    this.#state = { kind: 'off' };
    this.#lastFiredAtMs = Number.NEGATIVE_INFINITY;
  }

  /** Takes a finished sentence of the interviewer. */
  hear(sentence: string): void {
    const { clock, isFloatingVisible, notify } = this.#options;
    // In a hidden window nobody would see the countdown, or could cancel it.
    if (this.#state.kind !== 'listening' || !isFloatingVisible()) return;
    const prefs = this.#options.prefs();
    if (prefs.autoCaptureEnabled !== true) return;
    // With a cooldown of 15,000 and a capture at 2000, 16,999 is refused and 17,000 passes.
    if (clock.now() - this.#lastFiredAtMs < prefs.cooldownMs) return;
    const matchedPhrase = triggeringPhrase(sentence, prefs);
    if (matchedPhrase === undefined) return;

    const requestId = randomUUID();
    const { countdownMs } = prefs;
    if (countdownMs > 0) {
      const timer = clock.setTimeout(() => this.#fire(requestId), countdownMs);
      // Set before the window is told, so that a cancel with this id finds its countdown from the
      // first moment.
      this.#state = { kind: 'counting', requestId, timer };
      notify('screenshot:countdown', { requestId, countdownMs, matchedPhrase });
    } else {
      this.#fire(requestId);
    }
  }

  /** Without an id, whichever countdown runs. No cooldown follows. */
  cancel(requestId?: string): void {
    const state = this.#state;
    // A late cancel for an earlier card must not stop the current one, hence the comparison of
    // ids.
    if (state.kind !== 'counting' || (requestId && requestId !== state.requestId)) return;
    this.#options.clock.clearTimeout(state.timer);
    this.#endCountdown(state.requestId);
  }

  #fire(requestId: string): void {
    // Stamped here and not in `#endCountdown`, which cancelling shares. The window is told to drop
    // the card before the capture begins.
    this.#lastFiredAtMs = this.#options.clock.now();
    this.#endCountdown(requestId);
    this.#options.capture();
  }

  #endCountdown(requestId: string): void {
    this.#state = { kind: 'listening' };
    this.#options.notify('screenshot:countdown-cancelled', { requestId });
  }
}
