import type { AudioFrameOrigin } from '#shared/audio/audio-origin';
import {
  DEFAULT_STREAM_GATE_CONFIG,
  framesIn,
  type GateOutput,
  type GatePolicy,
  StreamGate,
  type StreamGateConfig,
} from '#shared/audio/stream-gate';

export interface ChannelGateOptions {
  readonly policy: Partial<GatePolicy>;
  /** The seed of the first gate, the second, and so on. */
  readonly seedOf: (gateNumber: number) => number;
  readonly now: () => number;
  /** Hands outputs on, and says whether audio was among them. */
  readonly emit: (outputs: GateOutput[]) => boolean;
}

/** A stream gate that is exchanged for a new one: for a replay, and when the policy changes. */
export class ChannelGate {
  readonly #options: ChannelGateOptions;
  #config: StreamGateConfig;
  #nextConfig: StreamGateConfig | undefined;
  #gate: StreamGate;
  #gatesMade = 0;
  /** The gate holds no pre-roll and owes no hangover, so an exchange loses nothing. */
  #isEmpty = true;

  constructor(options: ChannelGateOptions) {
    this.#options = options;
    this.#config = { ...DEFAULT_STREAM_GATE_CONFIG, ...options.policy };
    this.#gate = this.#makeGate();
  }

  get sending(): boolean {
    return this.#gate.sending;
  }

  get preRollFrames(): number {
    return framesIn(this.#config.preRollMs, this.#config);
  }

  /** A changed policy waits until nothing is lost by it. */
  applyPolicy(policy: Partial<GatePolicy>): void {
    const config = this.#config;
    const next = { ...config, ...policy };
    const isSame =
      next.preRollMs === config.preRollMs &&
      next.hangoverMs === config.hangoverMs &&
      next.keepAliveMs === config.keepAliveMs;
    this.#nextConfig = isSame ? undefined : next;
  }

  renew(): void {
    this.#config = this.#nextConfig ?? this.#config;
    this.#nextConfig = undefined;
    this.#gate = this.#makeGate();
    this.#isEmpty = true;
  }

  /** Runs all that is pushed for one captured frame, which says whether it came to its end. */
  forFrame(gateIt: () => boolean): void {
    if (this.#nextConfig && this.#isEmpty && !this.sending) this.renew();
    const wasSending = this.sending;
    if (gateIt()) this.#isEmpty = wasSending && !this.sending;
  }

  /** Says whether audio went out. */
  push(pcm: Int16Array, isSpeech: boolean, origin?: AudioFrameOrigin): boolean {
    const { now, emit } = this.#options;
    return emit(this.#gate.push(pcm, isSpeech, now(), origin));
  }

  #makeGate(): StreamGate {
    return new StreamGate(this.#config, this.#options.seedOf(this.#gatesMade++));
  }
}
