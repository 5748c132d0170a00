import { DEFAULT_HYSTERESIS_CONFIG } from '#shared/audio/hysteresis';
import { upperMedian } from '#shared/audio/median';

/** The worst that is believed of a room, and what is assumed before anything is learned. */
const COUPLING_MAX = 2;
/** So little of the output reaches the microphone only through headphones. */
const HEADPHONE_COUPLING = 0.01;
const MIN_SYS_RMS = 0.0001;
const RATIO_WINDOW = 5;
const QUIET_MIC_FRAMES = 4;
/** Buffers and the way through the room: before that, a silent microphone proves nothing. */
const ECHO_DELAY_ALLOWANCE_MS = 150;
const MIC_FLOOR_ALPHA = 0.1;
/** Nearer to the microphone's own noise, an echo can't be measured. */
const ECHO_SNR_MIN = 4;

const CORRELATION_MIN_FRAMES = 16;
const CORRELATION_MIN = 0.8;
const INTERCEPT_MAX_RATIO = 0.25;
/** A level that hardly moves correlates with anything. */
const SYS_CV_MIN = 0.1;

const { offProb } = DEFAULT_HYSTERESIS_CONFIG;

/** One window of the microphone, beside the newest one of the system output. */
export interface EchoGateInput {
  readonly now: number;
  readonly sysProb: number;
  readonly sysRms: number;
  readonly micProb: number;
  readonly micRms: number;
}

export interface CouplingConfig {
  /** How far each ratio that is learned moves the estimate. */
  readonly couplingAlpha: number;
  /** For how long back the two levels are compared. */
  readonly micIdleBeforeCouplingMs: number;
}

type Levels = Pick<EchoGateInput, 'sysRms' | 'micRms'>;

/** Whether the microphone's level follows the output's through the origin, as an echo does. */
export function envelopeProportional(window: readonly Levels[]): boolean {
  const count = window.length;
  if (count < CORRELATION_MIN_FRAMES) return false;
  const sum = (term: (levels: Levels) => number) =>
    window.reduce((total, levels) => total + term(levels), 0);
  const sysMean = sum(({ sysRms }) => sysRms) / count;
  const micMean = sum(({ micRms }) => micRms) / count;
  const sysSpread = sum(({ sysRms }) => (sysRms - sysMean) ** 2);
  const micSpread = sum(({ micRms }) => (micRms - micMean) ** 2);
  const together = sum(({ sysRms, micRms }) => (sysRms - sysMean) * (micRms - micMean));
  if (sysMean <= 0 || sysSpread <= 0 || micSpread <= 0) return false;
  return (
    Math.sqrt(sysSpread / count) / sysMean >= SYS_CV_MIN &&
    together / Math.sqrt(sysSpread * micSpread) >= CORRELATION_MIN &&
    Math.abs(micMean - (together / sysSpread) * sysMean) <= INTERCEPT_MAX_RATIO * micMean
  );
}

/** Learns how loud the system output's echo is in the microphone, while nothing else is in it. */
export class EchoCoupling {
  readonly #config: CouplingConfig;
  #learned: number | undefined;
  #ratios: number[] = [];
  #envelope: EchoGateInput[] = [];
  #quietMicFrames = 0;
  #sysVoicedSince: number | undefined;
  #micFloor: number | undefined;

  constructor(config: CouplingConfig) {
    this.#config = config;
  }

  /** The echo's level for an output's level of 1. */
  get value(): number {
    return this.#learned ?? COUPLING_MAX;
  }

  get headphones(): boolean {
    return this.value < HEADPHONE_COUPLING;
  }

  observe(input: EchoGateInput, heard: { sysSpeech: boolean; doubleTalk: boolean }): void {
    const { now, sysProb, sysRms, micProb, micRms } = input;
    this.#followEnvelope(input, heard.sysSpeech);
    this.#quietMicFrames = micProb < offProb ? this.#quietMicFrames + 1 : 0;
    const voiced = Number.isFinite(sysRms) && sysRms >= MIN_SYS_RMS && sysProb >= offProb;
    this.#sysVoicedSince = voiced ? (this.#sysVoicedSince ?? now) : undefined;
    if (Number.isFinite(micRms) && micProb < offProb && sysProb < offProb) {
      const before = this.#micFloor ?? micRms;
      this.#micFloor = before + MIC_FLOOR_ALPHA * (micRms - before);
    }

    const floor = this.#micFloor ?? 0;
    const echoArrived =
      this.#sysVoicedSince !== undefined && now - this.#sysVoicedSince >= ECHO_DELAY_ALLOWANCE_MS;
    if (!heard.sysSpeech || !echoArrived || sysRms < ECHO_SNR_MIN * floor) return;
    const micIsQuiet = this.#quietMicFrames >= QUIET_MIC_FRAMES && !heard.doubleTalk;
    if (micIsQuiet || envelopeProportional(this.#envelope)) {
      this.#learn(Math.sqrt(Math.max(0, micRms ** 2 - floor ** 2)) / sysRms);
    }
  }

  #followEnvelope(input: EchoGateInput, sysSpeech: boolean): void {
    if (!sysSpeech) {
      this.#envelope = [];
    } else if (Number.isFinite(input.sysRms) && Number.isFinite(input.micRms)) {
      const spanMs = this.#config.micIdleBeforeCouplingMs;
      this.#envelope = [...this.#envelope, input].filter(({ now }) => input.now - now <= spanMs);
    }
  }

  #learn(ratio: number): void {
    if (!Number.isFinite(ratio)) return;
    this.#ratios = [...this.#ratios, Math.min(ratio, COUPLING_MAX)].slice(-RATIO_WINDOW);
    const typical = upperMedian(this.#ratios);
    const before = this.#learned ?? typical;
    this.#learned = before + this.#config.couplingAlpha * (typical - before);
  }
}
