import type { EchoEvidenceResult, EchoProcessor } from '../evidence/echo-processor';

/** What a processor says of a block that has so much of a voice of its own in it. */
export function measured(
  residualRatio: number,
  differs: Partial<EchoEvidenceResult> = {},
): EchoEvidenceResult {
  const explainedPower = 1 - residualRatio;
  return {
    sequence: 1,
    valid: true,
    residualRatio,
    referenceReady: true,
    referenceAbsent: false,
    echoDominated: false,
    microphoneVariance: 1000,
    microphoneClipped: false,
    referenceFit: {
      complete: true,
      widthSamples: 640,
      availableSamples: 3520,
      explainedPower,
      currentExplainedPower: explainedPower,
      delaySamples: 480,
    },
    ...differs,
  };
}

export function processorOf(
  process: EchoProcessor['process'],
  more: Partial<EchoProcessor> = {},
): EchoProcessor {
  return { process, reset() {}, dispose() {}, ...more };
}
