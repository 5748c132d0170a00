import { type CouplingConfig, EchoCoupling, type EchoGateInput } from '#shared/audio/echo-coupling';
import { Hysteresis } from '#shared/audio/hysteresis';

/** A gap between two syllables doesn't end double talk. */
const DOUBLE_TALK_HANGOVER_MS = 160;

interface EchoGateConfig extends CouplingConfig {
  /** How many times louder than the echo the candidate's own voice has to be. */
  readonly doubleTalkFactor: number;
  readonly doubleTalkFloor: number;
  /** For how long it has to be so. */
  readonly doubleTalkMs: number;
}

const DEFAULTS: EchoGateConfig = {
  doubleTalkFactor: 3,
  doubleTalkFloor: 0.002,
  doubleTalkMs: 300,
  couplingAlpha: 0.05,
  micIdleBeforeCouplingMs: 1000,
};

/** A release ends a hold because the candidate has been talking: what was held is wanted. */
export type EchoRoute = 'pass' | 'hold' | 'release';

interface EchoGateDecision {
  readonly route: EchoRoute;
  readonly sysSpeech: boolean;
  readonly micSpeech: boolean;
  readonly doubleTalk: boolean;
  /** This window is too loud to be echo. */
  readonly aboveEcho: boolean;
  readonly coupling: number;
}

/** Holds the microphone while the interviewer speaks, unless the candidate talks over them. */
export class EchoGate {
  readonly #config: EchoGateConfig;
  readonly #sys = new Hysteresis();
  readonly #mic = new Hysteresis();
  readonly #coupling: EchoCoupling;
  #doubleTalk = false;
  #aboveSince: number | undefined;
  #belowSince: number | undefined;
  #lastRoute: EchoRoute = 'pass';

  constructor(config: Partial<EchoGateConfig> = {}) {
    this.#config = { ...DEFAULTS, ...config };
    this.#coupling = new EchoCoupling(this.#config);
  }

  update(input: EchoGateInput): EchoGateDecision {
    const { doubleTalkFactor, doubleTalkFloor } = this.#config;
    const sysSpeech = this.#sys.update(input.sysProb, input.now).active;
    const micSpeech = this.#mic.update(input.micProb, input.now).active;
    const loudestEcho = doubleTalkFactor * this.#coupling.value * input.sysRms + doubleTalkFloor;
    const aboveEcho = micSpeech && input.micRms > loudestEcho;

    this.#coupling.observe(input, { sysSpeech, doubleTalk: this.#doubleTalk });
    const doubleTalk = this.#followDoubleTalk(sysSpeech, aboveEcho, input.now);
    const route = this.#route(sysSpeech, doubleTalk);
    this.#doubleTalk = doubleTalk;
    this.#lastRoute = route;
    return { route, sysSpeech, micSpeech, doubleTalk, aboveEcho, coupling: this.#coupling.value };
  }

  #followDoubleTalk(sysSpeech: boolean, aboveEcho: boolean, now: number): boolean {
    this.#aboveSince = sysSpeech && aboveEcho ? (this.#aboveSince ?? now) : undefined;
    const lapsing = sysSpeech && !aboveEcho && this.#doubleTalk;
    this.#belowSince = lapsing ? (this.#belowSince ?? now) : undefined;

    if (this.#belowSince !== undefined) {
      return now - this.#belowSince < DOUBLE_TALK_HANGOVER_MS;
    }
    if (this.#aboveSince === undefined) return false;
    const lasted = now - this.#aboveSince >= this.#config.doubleTalkMs;
    return this.#doubleTalk || this.#coupling.headphones || lasted;
  }

  #route(sysSpeech: boolean, doubleTalk: boolean): EchoRoute {
    if (!sysSpeech) return 'pass';
    if (!doubleTalk) return 'hold';
    return this.#lastRoute === 'hold' ? 'release' : 'pass';
  }
}
