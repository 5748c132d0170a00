import type { AudioFrameOrigin } from '#shared/audio/audio-origin';
import { comfortNoiseIfDigitalSilence, mulberry32 } from '#shared/audio/comfort-noise';

const DEFAULT_SEED = 0x5eed1234;

/** The part of a gate's settings that the server decides. */
export interface GatePolicy {
  /** Speech is noticed late: so much of what came before goes out with it. */
  readonly preRollMs: number;
  /** A provider ends a sentence only when it has heard the silence after it. */
  readonly hangoverMs: number;
  /** The longest time without any output. */
  readonly keepAliveMs: number;
}

export interface StreamGateConfig extends GatePolicy {
  readonly frameMs: number;
  /** How loud the comfort noise is, in 16-bit units. */
  readonly noiseLsb: number;
}

export const DEFAULT_STREAM_GATE_CONFIG: StreamGateConfig = {
  preRollMs: 500,
  hangoverMs: 900,
  keepAliveMs: 15_000,
  frameMs: 100,
  noiseLsb: 30,
};

export interface GateOutput {
  readonly kind: 'send' | 'keepalive';
  /** Never the caller's array. */
  readonly pcm: Int16Array;
  readonly origin?: AudioFrameOrigin;
}

export function framesIn(durationMs: number, { frameMs }: StreamGateConfig): number {
  return Math.round(durationMs / frameMs);
}

/** Lets speech and its surroundings through to recognition, which bills whatever it is sent. */
export class StreamGate {
  readonly #config: StreamGateConfig;
  readonly #rand: () => number;
  #state: { kind: 'idle'; preRoll: GateOutput[] } | { kind: 'sending'; hangoverLeft: number } = {
    kind: 'idle',
    preRoll: [],
  };
  #lastOutputAt: number | undefined;

  constructor(config: StreamGateConfig, seed = DEFAULT_SEED) {
    this.#config = config;
    this.#rand = mulberry32(seed);
  }

  /** From the onset of speech until the last frame of its hangover has gone. */
  get sending(): boolean {
    return this.#state.kind === 'sending';
  }

  /** Gives what is to be forwarded for this frame, in order. */
  push(
    frame: Int16Array,
    speechActive: boolean,
    now: number,
    origin?: AudioFrameOrigin,
  ): GateOutput[] {
    this.#lastOutputAt ??= now;
    const keepAliveDue = now - this.#lastOutputAt >= this.#config.keepAliveMs;
    const captured: GateOutput = { kind: 'send', pcm: frame.slice(), ...(origin && { origin }) };
    const outputs = speechActive ? this.#speak(captured) : this.#rest(captured, keepAliveDue);
    if (outputs.length > 0) this.#lastOutputAt = now;
    return outputs;
  }

  #speak(frame: GateOutput): GateOutput[] {
    const preRoll = this.#state.kind === 'idle' ? this.#state.preRoll : [];
    this.#state = {
      kind: 'sending',
      hangoverLeft: framesIn(this.#config.hangoverMs, this.#config),
    };
    return [...preRoll, frame];
  }

  #rest(frame: GateOutput, keepAliveDue: boolean): GateOutput[] {
    const state = this.#state;
    if (state.kind === 'sending') {
      const inHangover = state.hangoverLeft > 0;
      if (--state.hangoverLeft <= 0) this.#state = { kind: 'idle', preRoll: [] };
      if (inHangover) return [{ ...frame, pcm: this.#audible(frame.pcm) }];
      return this.#rest(frame, keepAliveDue);
    }
    state.preRoll.push(frame);
    if (state.preRoll.length > framesIn(this.#config.preRollMs, this.#config)) {
      state.preRoll.shift();
    }
    if (!keepAliveDue) return [];
    // It stays in the pre-roll: providers get filler in its place, and it may hold a first syllable.
    return [{ kind: 'keepalive', pcm: this.#audible(frame.pcm) }];
  }

  #audible(pcm: Int16Array): Int16Array {
    return comfortNoiseIfDigitalSilence(pcm, this.#config.noiseLsb, this.#rand);
  }
}
