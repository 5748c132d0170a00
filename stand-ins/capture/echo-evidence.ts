/** 20 ms at 16 kHz. */
const BLOCK_SAMPLES = 320;
const FIT_SAMPLES = 2 * BLOCK_SAMPLES;
/** 100 ms: what a loudspeaker, a desk and the buffers between put before an echo. */
const LONGEST_DELAY_SAMPLES = 1600;
const REFERENCE_SAMPLES = FIT_SAMPLES + LONGEST_DELAY_SAMPLES;
/** 16-bit units squared: less than this is silence on a line without noise. */
const SILENT_POWER = 4;
/** The share of the microphone's power from which on nothing else can be made out in it. */
const ECHO_DOMINATES = 0.9;

interface EchoVerdict {
  valid: boolean;
  /** The share of the microphone's power that the reference doesn't explain. */
  residualRatio: number;
}

interface EchoMeasurement extends EchoVerdict {
  sequence: number;
  referenceReady: boolean;
  referenceAbsent: boolean;
  echoDominated: boolean;
  microphoneVariance: number;
  microphoneClipped: boolean;
  referenceFit: {
    complete: boolean;
    widthSamples: number;
    availableSamples: number;
    explainedPower: number;
    currentExplainedPower: number;
    delaySamples: number;
  };
}

/**
 * Measures how much of the microphone is the system output, later and louder or softer. It fits one
 * delay and one gain: a plain echo is found, the reverberation of a room is not taken into account.
 */
export class EchoEvidence {
  static readonly evidenceVersion = 8;
  /** The least that owners ask for, and more than the longest delay needs. */
  readonly referenceHistorySamples = 3520;
  #microphone: Int16Array = new Int16Array();
  #reference: Int16Array = new Int16Array();
  #sequence = 0;

  process(microphone: Int16Array, reference: Int16Array): EchoMeasurement {
    this.#microphone = latest(this.#microphone, microphone, FIT_SAMPLES);
    this.#reference = latest(this.#reference, reference, REFERENCE_SAMPLES);
    const availableSamples = this.#reference.length;
    const complete = availableSamples >= FIT_SAMPLES;
    const referenceAbsent = variance(this.#reference) < SILENT_POWER;
    const fit =
      complete && !referenceAbsent
        ? bestFit(this.#microphone, this.#reference)
        : { delaySamples: 0, explainedPower: 0 };
    const currentExplainedPower =
      fit.explainedPower > 0 ? explained(microphone, this.#reference, fit.delaySamples) : 0;
    return {
      sequence: ++this.#sequence,
      valid: complete || referenceAbsent,
      residualRatio: 1 - currentExplainedPower,
      referenceReady: complete,
      referenceAbsent,
      echoDominated: currentExplainedPower >= ECHO_DOMINATES,
      microphoneVariance: variance(microphone),
      microphoneClipped: microphone.some((sample) => sample === 32_767 || sample === -32_768),
      referenceFit: {
        complete,
        widthSamples: FIT_SAMPLES,
        availableSamples,
        ...fit,
        currentExplainedPower,
      },
    };
  }

  /** Judges an earlier block again, by the reference up to its end. */
  evaluate(microphone: Int16Array, history: Int16Array, _sequence: number): EchoVerdict {
    return { valid: true, residualRatio: 1 - bestFit(microphone, history).explainedPower };
  }

  reset(): void {
    this.#microphone = new Int16Array();
    this.#reference = new Int16Array();
  }

  dispose(): void {
    this.reset();
  }
}

function latest(before: Int16Array, block: Int16Array, length: number): Int16Array {
  const all = new Int16Array(before.length + block.length);
  all.set(before);
  all.set(block, before.length);
  return all.slice(-length);
}

function variance(samples: Int16Array): number {
  let sum = 0;
  let squares = 0;
  for (const sample of samples) {
    sum += sample;
    squares += sample * sample;
  }
  return squares / samples.length - (sum / samples.length) ** 2;
}

function bestFit(
  microphone: Int16Array,
  reference: Int16Array,
): { delaySamples: number; explainedPower: number } {
  const best = { delaySamples: 0, explainedPower: 0 };
  const longest = Math.min(LONGEST_DELAY_SAMPLES, reference.length - microphone.length);
  for (let delaySamples = 0; delaySamples <= longest; delaySamples++) {
    const explainedPower = explained(microphone, reference, delaySamples);
    if (explainedPower > best.explainedPower) Object.assign(best, { delaySamples, explainedPower });
  }
  return best;
}

/** The share of the microphone's power that the reference gives at this delay and its best gain. */
function explained(microphone: Int16Array, reference: Int16Array, delaySamples: number): number {
  const begin = reference.length - microphone.length - delaySamples;
  let both = 0;
  let own = 0;
  let given = 0;
  for (let i = 0; i < microphone.length; i++) {
    const heard = microphone[i] ?? 0;
    const played = reference[begin + i] ?? 0;
    both += heard * played;
    own += heard * heard;
    given += played * played;
  }
  return own > 0 && given > 0 ? Math.min(1, (both * both) / (own * given)) : 0;
}
