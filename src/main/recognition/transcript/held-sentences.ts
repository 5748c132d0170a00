import type { LaneSentence } from '#shared/recognition/lane-event';
import type { Clock } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';

const MAX_HELD = 8;
const MAX_EXPIRED_KEYS = 256;

/** Why a sentence of the microphone can't be called the candidate's yet. */
export type Doubt =
  /** It may be the echo of what the interviewer is still saying under this key. */
  | { kind: 'reference'; referenceKey: string }
  /** It reads as echo, but only the audio of its beginning could be measured. */
  | { kind: 'unknown-reference' }
  | { kind: 'unconfirmed-voice' };

export interface HeldSentence {
  sentence: LaneSentence;
  /** Its arrival, which stays its time whenever it is published. */
  atMs: number;
  doubt: Doubt;
}

interface Entry extends HeldSentence {
  dueAt: number;
  readonly timer: Timer;
}

/** The sentences that wait for evidence, oldest first, and the keys of those that waited in vain. */
export class HeldSentences {
  readonly #clock: Clock;
  readonly #onDue: (held: HeldSentence) => void;
  readonly #entries = new Map<string, Entry>();
  readonly #expiredKeys = new Set<string>();

  constructor(clock: Clock, onDue: (held: HeldSentence) => void) {
    this.#clock = clock;
    this.#onDue = onDue;
  }

  get(key: string): HeldSentence | undefined {
    return this.#entries.get(key);
  }

  all(): HeldSentence[] {
    return [...this.#entries.values()];
  }

  /** The one that has to go before another can be held. */
  get surplus(): HeldSentence | undefined {
    return this.#entries.size >= MAX_HELD ? this.all()[0] : undefined;
  }

  /** A newer version takes the place of the held one, and can't make its wait longer. */
  hold(held: HeldSentence, holdMs: number): HeldSentence {
    const key = held.sentence.sentenceKey;
    const dueAt = this.#clock.now() + holdMs;
    const known = this.#entries.get(key);
    const entry = known
      ? Object.assign(known, held)
      : { ...held, dueAt, timer: new Timer(this.#clock) };
    if (!known || dueAt < known.dueAt) {
      entry.dueAt = dueAt;
      entry.timer.set(holdMs, () => this.#onDue(entry));
    }
    this.#entries.set(key, entry);
    return entry;
  }

  /** False when it wasn't held any more. */
  release(held: HeldSentence): boolean {
    const entry = this.#entries.get(held.sentence.sentenceKey);
    if (entry !== held) return false;
    entry.timer.clear();
    return this.#entries.delete(held.sentence.sentenceKey);
  }

  hasExpired(key: string): boolean {
    return this.#expiredKeys.has(key);
  }

  markExpired(key: string): void {
    const [oldest = key] = this.#expiredKeys.add(key);
    if (this.#expiredKeys.size > MAX_EXPIRED_KEYS) this.#expiredKeys.delete(oldest);
  }

  clear(): void {
    for (const held of this.all()) this.release(held);
    this.#expiredKeys.clear();
  }
}
