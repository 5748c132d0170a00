import type { Clock } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';
import { NEW_TURN, pausedTurn, stepTurnEnd, type TurnEndInput } from './turn-end';

export const TURN_TICK_MS = 250;

/** The last sound of the question is still in the room when its player says that it has ended. */
const LISTEN_RESUME_GUARD_MS = 200;

interface TurnEndDriverOptions {
  /** One that is never set back. */
  clock: Clock;
  askTurnProb(): Promise<number | null>;
  applyListening(on: boolean): void;
  /** Once, until the next reset. */
  onTurnEnd(): void;
}

/** Feeds the rules of a turn's end with what one microphone hears. */
export class TurnEndDriver {
  readonly #options: TurnEndDriverOptions;
  readonly #guard: Timer;
  #mode: 'listening' | 'deaf' | 'disposed' = 'listening';
  #state = NEW_TURN;
  #isSpeaking = false;
  /** A probability that was asked for under another number is about a silence that is over. */
  #epoch = 0;

  constructor(options: TurnEndDriverOptions) {
    this.#options = options;
    this.#guard = new Timer(options.clock);
  }

  speech(active: boolean): void {
    this.#isSpeaking = active;
    if (active) this.#epoch++;
    this.#step({ type: 'speech', active, atMs: this.#options.clock.now() });
  }

  sentence(text: string): void {
    this.#step({ type: 'sentence', text });
  }

  tick(): void {
    this.#step({ type: 'tick', atMs: this.#options.clock.now() });
  }

  /**
   * Speech that cancels a countdown has begun before the reset that it causes. It counts from here,
   * or its end would be the end of nothing. What was `said` before needs no more than a pause.
   */
  reset(said = ''): void {
    const nowMs = this.#options.clock.now();
    const speakingSinceMs = this.#isSpeaking ? nowMs : null;
    this.#state = { ...(said ? pausedTurn(said, nowMs) : NEW_TURN), speakingSinceMs };
    this.#epoch++;
  }

  setListening(on: boolean): void {
    if (this.#mode === 'disposed') return;
    this.#guard.clear();
    this.reset();
    if (on) this.#guard.set(LISTEN_RESUME_GUARD_MS, () => this.#switchTo('listening'));
    else this.#switchTo('deaf');
  }

  dispose(): void {
    this.#mode = 'disposed';
    this.#guard.clear();
  }

  #switchTo(mode: 'listening' | 'deaf'): void {
    this.reset();
    this.#mode = mode;
    this.#options.applyListening(mode === 'listening');
  }

  #step(input: TurnEndInput): void {
    if (this.#mode !== 'listening') return;
    const before = this.#state;
    this.#state = stepTurnEnd(before, input);
    if (this.#state.ended && !before.ended) this.#options.onTurnEnd();
    else if (this.#state.hasAsked && !before.hasAsked) void this.#askModel();
  }

  async #askModel(): Promise<void> {
    const { askTurnProb, clock } = this.#options;
    const epoch = this.#epoch;
    const prob = await askTurnProb().catch(() => null);
    if (epoch === this.#epoch) this.#step({ type: 'turnProb', prob, atMs: clock.now() });
  }
}
