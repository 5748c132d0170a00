import {
  AMBIENT_QUICK_FADE_MS,
  type AmbientFacts,
  ambientGain,
  decideAmbient,
} from '#shared/ambient/policy';
import type { Clock } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';

/** A timer may fire a moment early, and would find the wait not quite over. */
const RETRY_MARGIN_MS = 20;
const DISPOSE_MARGIN_MS = 150;

export interface AmbientEngine {
  /** Fails when the output doesn't wake up. */
  fadeIn(gain: number): Promise<void>;
  setGain(gain: number): void;
  fadeOut(ms?: number): void;
  muteHard(): void;
  dispose(): void;
}

/** What decides about the sound and isn't the conductor's own knowledge. */
export interface AmbientCircumstances
  extends Omit<AmbientFacts, 'captureActive' | 'msSinceCaptureEnded' | 'playing'> {
  volume: number;
}

interface ConductorOptions {
  clock: Clock;
  /** Called when the sound is first to be heard: most people never need an audio output for it. */
  createEngine(): AmbientEngine;
  circumstances(): AmbientCircumstances;
}

/** Tells the engine when to play, and how loud. */
export class AmbientConductor {
  readonly #options: ConductorOptions;
  readonly #retry: Timer;
  #engine: AmbientEngine | undefined;
  /** None while the engine isn't told to play. */
  #playing: { gain: number } | undefined;
  /** Until the core has said otherwise, something may be listening. */
  #captureActive = true;
  #captureEndedAtMs = Number.NEGATIVE_INFINITY;

  constructor(options: ConductorOptions) {
    this.#options = options;
    this.#retry = new Timer(options.clock);
  }

  /** How things stood when the page came: an end of long ago is no reason to wait. */
  captureFound(active: boolean): void {
    this.#captureActive = active;
    this.evaluate();
  }

  captureChanged(active: boolean): void {
    if (this.#captureActive && !active) this.#captureEndedAtMs = this.#options.clock.now();
    this.captureFound(active);
  }

  /** To be called whenever the circumstances may have changed. */
  evaluate(): void {
    this.#retry.clear();
    const { volume, ...circumstances } = this.#options.circumstances();
    const { action, retryInMs } = decideAmbient({
      ...circumstances,
      captureActive: this.#captureActive,
      msSinceCaptureEnded: this.#options.clock.now() - this.#captureEndedAtMs,
      playing: this.#playing !== undefined,
    });
    const gain = ambientGain(volume);
    switch (action) {
      case 'mute-hard':
        this.#playing = undefined;
        this.#engine?.muteHard();
        break;
      case 'fade-out':
        this.#playing = undefined;
        this.#engine?.fadeOut();
        break;
      case 'fade-in':
        void this.#fadeIn(gain);
        break;
      case 'stay':
        this.#keepAt(gain);
    }
    if (retryInMs !== undefined)
      this.#retry.set(retryInMs + RETRY_MARGIN_MS, () => this.evaluate());
  }

  stop(): void {
    const engine = this.#engine;
    this.#retry.clear();
    this.#engine = undefined;
    this.#playing = undefined;
    if (!engine) return;
    engine.fadeOut(AMBIENT_QUICK_FADE_MS);
    this.#options.clock.setTimeout(
      () => engine.dispose(),
      AMBIENT_QUICK_FADE_MS + DISPOSE_MARGIN_MS,
    );
  }

  async #fadeIn(gain: number): Promise<void> {
    const playing = { gain };
    this.#playing = playing;
    try {
      this.#engine ??= this.#options.createEngine();
      await this.#engine.fadeIn(gain);
    } catch {
      if (this.#playing === playing) this.#playing = undefined;
    }
  }

  #keepAt(gain: number): void {
    if (!this.#playing || this.#playing.gain === gain) return;
    this.#playing.gain = gain;
    this.#engine?.setGain(gain);
  }
}
