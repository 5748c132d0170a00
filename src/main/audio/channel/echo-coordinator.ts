import { EchoGate, type EchoRoute } from '#shared/audio/echo-gate';
import { DEFAULT_HYSTERESIS_CONFIG } from '#shared/audio/hysteresis';

const ECHO_MARGIN_FACTOR = 3;
const ECHO_MARGIN_FLOOR = 0.002;
/** What the microphone hears now may be the echo of anything this recent. */
const ECHO_REFERENCE_MS = 300;
const ABOVE_ECHO_MIN_WINDOWS = 2;
/** An onset is confirmed as speech within this time, or it was none. */
const SYS_ONSET_PENDING_MS = 450;
/** A system output that has stalled must not hold the microphone. */
const DEFAULT_MAX_AGE_MS = 250;

const { onProb } = DEFAULT_HYSTERESIS_CONFIG;

interface MicRouting {
  readonly route: EchoRoute;
  /** The interviewer is confirmed as speaking. */
  readonly referenceSpeech: boolean;
  /** Held only because the interviewer may just have begun. */
  readonly onsetHolding: boolean;
  /** A release after such a hold: nothing that was held was echo. */
  readonly replayAll: boolean;
  /** Clearly louder than any echo could be, and not for the first window. */
  readonly aboveEcho: boolean;
}

interface Reference {
  /** Oldest first. */
  recent: { prob: number; rms: number; at: number }[];
  onsetAt: number;
}

const noReference = (): Reference => ({ recent: [], onsetAt: Number.NEGATIVE_INFINITY });
const freshMic = () => ({ gate: new EchoGate(), onsetHeld: false, aboveEchoRun: 0 });

/**
 * Tells the microphone's pipeline what the system output's has heard. The two decide their windows
 * at times of their own, so the ages here are the wall clock's; the gate runs on the microphone's.
 */
export class EchoCoordinator {
  readonly #now: () => number;
  readonly #maxAgeMs: number;
  #reference = noReference();
  #mic = freshMic();

  constructor(now: () => number, maxAgeMs = DEFAULT_MAX_AGE_MS) {
    this.#now = now;
    this.#maxAgeMs = maxAgeMs;
  }

  publishInterviewer(prob: number, rms: number): void {
    const at = this.#now();
    const reference = this.#reference;
    reference.recent = [...this.#recentAt(at), { prob, rms, at }];
    if (prob >= onProb) reference.onsetAt = at;
  }

  invalidateInterviewer(): void {
    this.#reference = noReference();
  }

  /** Another microphone has another echo, so what was learned of this one goes too. */
  resetMe(): void {
    this.#mic = freshMic();
  }

  routeMe(streamMs: number, micProb: number, micRms: number): MicRouting {
    const now = this.#now();
    const mic = this.#mic;
    const newest = this.#reference.recent.at(-1);
    const sys = newest && now - newest.at <= this.#maxAgeMs ? newest : { prob: 0, rms: 0 };
    const gated = mic.gate.update({
      now: streamMs,
      sysProb: sys.prob,
      sysRms: sys.rms,
      micProb,
      micRms,
    });

    const loudest = Math.max(0, ...this.#recentAt(now).map(({ rms }) => rms));
    const loudestEcho = ECHO_MARGIN_FACTOR * gated.coupling * loudest + ECHO_MARGIN_FLOOR;
    mic.aboveEchoRun = micProb >= onProb && micRms > loudestEcho ? mic.aboveEchoRun + 1 : 0;

    const onsetPending = now - this.#reference.onsetAt <= SYS_ONSET_PENDING_MS;
    const onsetHolding = !gated.sysSpeech && onsetPending && !gated.aboveEcho;
    const route = onsetHolding ? 'hold' : gated.route;
    const replayAll = mic.onsetHeld && route === 'pass' && gated.micSpeech;
    mic.onsetHeld = onsetHolding;
    return {
      route: replayAll ? 'release' : route,
      referenceSpeech: gated.sysSpeech,
      onsetHolding,
      replayAll,
      aboveEcho: mic.aboveEchoRun >= ABOVE_ECHO_MIN_WINDOWS,
    };
  }

  #recentAt(now: number): Reference['recent'] {
    return this.#reference.recent.filter(({ at }) => now - at <= ECHO_REFERENCE_MS);
  }
}
