/** How well the system output, delayed, explains the microphone. */
export interface ReferenceFit {
  readonly complete: boolean;
  readonly widthSamples: number;
  readonly availableSamples: number;
  /** The share of the microphone's power over the whole width, and in the newest block. */
  readonly explainedPower: number;
  readonly currentExplainedPower: number;
  readonly delaySamples: number;
}

export interface EchoVerdict {
  readonly valid: boolean;
  /** What the reference doesn't explain: 0 is pure echo, 1 has nothing of it. */
  readonly residualRatio: number;
  /** It can't judge before it has heard more. */
  readonly counterPending?: boolean;
  /** False while its model of the room is cold. */
  readonly referenceReady?: boolean;
}

export interface EchoEvidenceResult extends EchoVerdict {
  readonly sequence: number;
  readonly referenceAbsent?: boolean;
  readonly echoDominated?: boolean;
  /** In 16-bit units squared. */
  readonly microphoneVariance: number;
  readonly microphoneClipped: boolean;
  readonly referenceFit: ReferenceFit;
}

/** The capture module's `EchoEvidence`. It is native code: what it answers is checked before use. */
export interface EchoProcessor {
  /** How much of the reference `evaluate` wants to see. */
  readonly referenceHistorySamples?: number;
  /** Takes two blocks that were captured at the same moment. */
  process(microphone: Int16Array, reference: Int16Array): EchoEvidenceResult;
  /** Judges an earlier block again, by the reference up to that block's end. */
  evaluate?(microphone: Int16Array, history: Int16Array, sequence: number): EchoVerdict;
  reset(): void;
  dispose(): void;
}

/** From this residual on, a block has a voice of its own in it. */
export const INDEPENDENT_RATIO = 0.7;
export const MAX_REFERENCE_HISTORY_SAMPLES = 16_640;

export function isPendingFlag(value: unknown): boolean {
  return value === undefined || typeof value === 'boolean';
}

export function isVerdict({ valid, residualRatio }: EchoVerdict): boolean {
  return typeof valid === 'boolean' && Number.isFinite(residualRatio) && residualRatio >= 0;
}

export function copyResult(result: EchoEvidenceResult): EchoEvidenceResult {
  return { ...result, referenceFit: { ...result.referenceFit } };
}
