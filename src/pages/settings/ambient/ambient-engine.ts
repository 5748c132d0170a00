import type { AmbientEngine } from '#shared/ambient/conductor';
import { AMBIENT_FADE_MS } from '#shared/ambient/policy';
import type { Clock } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';
import { buildSoundscape, type Soundscape } from './soundscape';

const CHIME_PAUSE_MS = { least: 2200, span: 3300 };
const VOLUME_CHANGE_MS = 200;
/** The output's clock and ours don't quite agree on when a fade has ended. */
const SUSPEND_MARGIN_MS = 100;

/** Plays the background sound. While it is silent its output sleeps, and costs nothing. */
export class AmbientSoundEngine implements AmbientEngine {
  readonly #context = new AudioContext();
  readonly #sound: Soundscape = buildSoundscape(this.#context);
  readonly #nextChime: Timer;
  readonly #suspend: Timer;
  /** The gain at which it is to play; none while it is to be silent. */
  #wanted: number | undefined;

  constructor(clock: Clock) {
    this.#nextChime = new Timer(clock);
    this.#suspend = new Timer(clock);
  }

  async fadeIn(gain: number): Promise<void> {
    this.#wanted = gain;
    this.#suspend.clear();
    this.#chimeAfter(CHIME_PAUSE_MS.least);
    await this.#context.resume();
    // A capture may have begun while the output woke up.
    if (this.#wanted !== undefined) this.#ramp(this.#wanted, AMBIENT_FADE_MS);
  }

  setGain(gain: number): void {
    if (this.#wanted === undefined) return;
    this.#wanted = gain;
    this.#ramp(gain, VOLUME_CHANGE_MS);
  }

  fadeOut(ms = AMBIENT_FADE_MS): void {
    this.#stop();
    this.#ramp(0, ms);
    this.#suspend.set(ms + SUSPEND_MARGIN_MS, () => this.#sleep());
  }

  muteHard(): void {
    this.#stop();
    const now = this.#context.currentTime;
    this.#sound.loudness.cancelScheduledValues(now).setValueAtTime(0, now);
    this.#sleep();
  }

  dispose(): void {
    this.#stop();
    this.#context.close().catch(() => {});
  }

  #stop(): void {
    this.#wanted = undefined;
    this.#nextChime.clear();
    this.#suspend.clear();
  }

  #sleep(): void {
    // It is silent already: an output that stays awake only costs a little power.
    this.#context.suspend().catch(() => {});
  }

  #chimeAfter(pauseMs: number): void {
    this.#nextChime.set(pauseMs, () => {
      if (this.#context.state === 'running') this.#sound.chime();
      this.#chimeAfter(CHIME_PAUSE_MS.least + Math.random() * CHIME_PAUSE_MS.span);
    });
  }

  #ramp(gain: number, ms: number): void {
    const { loudness } = this.#sound;
    const { value } = loudness;
    const now = this.#context.currentTime;
    loudness
      .cancelScheduledValues(now)
      .setValueAtTime(value, now)
      .linearRampToValueAtTime(gain, now + ms / 1000);
  }
}
