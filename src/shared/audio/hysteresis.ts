interface HysteresisConfig {
  /** From this probability on, a window is speech. */
  readonly onProb: number;
  /** Below this one it is silence. */
  readonly offProb: number;
  /** Longer than a cough or a click. */
  readonly onMs: number;
  /** Longer than the gap between two words. */
  readonly offMs: number;
}

export const DEFAULT_HYSTERESIS_CONFIG: HysteresisConfig = {
  onProb: 0.6,
  offProb: 0.35,
  onMs: 250,
  offMs: 300,
};

interface HysteresisStep {
  active: boolean;
  edge: 'start' | 'end' | null;
}

/**
 * Turns speech probabilities into speech that is on or off. A probability between the two
 * thresholds changes nothing, but lets both waits begin again.
 */
export class Hysteresis {
  #config: HysteresisConfig;
  #active = false;
  #onSince: number | undefined;
  #offSince: number | undefined;

  constructor(config = DEFAULT_HYSTERESIS_CONFIG) {
    this.#config = { ...config };
  }

  get active(): boolean {
    return this.#active;
  }

  /** A silence that is under way is measured against the new length. */
  setOffMs(offMs: number): void {
    this.#config = { ...this.#config, offMs };
  }

  /** `now` may be any clock in milliseconds, as long as it stays the same one. */
  update(prob: number, now: number): HysteresisStep {
    const { onProb, offProb, onMs, offMs } = this.#config;
    this.#onSince = prob >= onProb ? (this.#onSince ?? now) : undefined;
    this.#offSince = prob < offProb ? (this.#offSince ?? now) : undefined;

    const since = this.#active ? this.#offSince : this.#onSince;
    const flips = since !== undefined && now - since >= (this.#active ? offMs : onMs);
    if (!flips) return { active: this.#active, edge: null };
    this.#active = !this.#active;
    return { active: this.#active, edge: this.#active ? 'start' : 'end' };
  }
}
