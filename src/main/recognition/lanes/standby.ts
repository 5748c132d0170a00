import { DIGITAL_SILENCE_PEAK } from '#shared/audio/comfort-noise';
import type { LaneContext } from './context';

const NO_AUDIO_MS = 10_000;

type Starvation = 'device-error' | 'no-frames' | 'digital-silence';

const seconds = (ms: number) => Math.round(ms / 1000);

/** Keeps a failing lane from reconnecting again and again while there is nothing to recognise. */
export class Standby {
  isDeviceUnavailable = false;

  readonly #context: LaneContext;
  readonly #mayStandBy: boolean;
  /** Whether any frame is a sign of life, or only an audible one. */
  readonly #silenceIsOrdinary: boolean;
  #frameAt = 0;
  #audibleAt = 0;
  #since: number | undefined;
  #totalMs = 0;

  constructor(context: LaneContext) {
    const { noAudioChannels = [], noFrameChannels = [] } = context.options;
    this.#context = context;
    this.#silenceIsOrdinary = noFrameChannels.includes(context.channel);
    this.#mayStandBy = this.#silenceIsOrdinary || noAudioChannels.includes(context.channel);
  }

  start(): void {
    this.#frameAt = this.#audibleAt = this.#context.clock.now();
  }

  /** True when this frame ends a standby. */
  noteRawAudio(peak: number): boolean {
    this.#frameAt = this.#context.clock.now();
    if (!this.#silenceIsOrdinary && peak <= DIGITAL_SILENCE_PEAK) return false;
    this.#audibleAt = this.#frameAt;
    this.isDeviceUnavailable = false;
    return this.leave();
  }

  /** Asked when the lane is left without a slot. True when it stands by. */
  enterIfStarved(): boolean {
    if (this.#since !== undefined) return true;
    const reason = this.#mayStandBy ? this.#starvation() : undefined;
    if (!reason) return false;
    this.#since = this.#context.clock.now();
    this.#context.log(`starved enter reason=${reason}`);
    return true;
  }

  /** True when the lane was standing by. */
  leave(): boolean {
    if (this.#since === undefined) return false;
    const spentMs = this.#context.clock.now() - this.#since;
    this.#since = undefined;
    this.#totalMs += spentMs;
    this.#context.log(`starved exit seconds=${seconds(spentMs)}`);
    return true;
  }

  logTotal(): void {
    const now = this.#context.clock.now();
    const totalMs = this.#totalMs + now - (this.#since ?? now);
    if (totalMs > 0) this.#context.log(`starved total seconds=${seconds(totalMs)}`);
  }

  #starvation(): Starvation | undefined {
    const now = this.#context.clock.now();
    if (this.isDeviceUnavailable) return 'device-error';
    if (now - this.#frameAt >= NO_AUDIO_MS) return 'no-frames';
    return now - this.#audibleAt >= NO_AUDIO_MS ? 'digital-silence' : undefined;
  }
}
