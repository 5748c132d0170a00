import type { AudioFrameOrigin } from '#shared/audio/audio-origin';
import { DEFAULT_STREAM_GATE_CONFIG, type GatePolicy } from '#shared/audio/stream-gate';
import { ChannelGate, type ChannelGateOptions } from './channel-gate';
import type { DecidedWindow, PathContext, PendingFrame } from './frame-path';
import type { SourceQualifications } from './source-qualifications';

/** Under an echo the model notices the candidate late, and their first words must not be lost. */
const SOURCE_ORIGINAL_PREROLL_MS = 2000;

function withLongPreRoll(policy: Partial<GatePolicy>): Partial<GatePolicy> {
  if (policy.preRollMs === undefined) return policy;
  return { ...policy, preRollMs: Math.max(SOURCE_ORIGINAL_PREROLL_MS, policy.preRollMs) };
}

/**
 * Sends the microphone as it is, echo and all, through a gate of its own and without waiting for
 * any evidence. Which of the recognised texts are the candidate's is then decided afterwards.
 */
export class UnclassifiedAudio {
  readonly qualifications: SourceQualifications | undefined;
  readonly #gate: ChannelGate;
  readonly #watch: PathContext['watch'];
  /** Never without the newest one, which stands for all that comes after it. */
  #decisions: DecidedWindow[] = [];
  #deliveredSamples = 0;

  constructor(
    gate: ChannelGateOptions,
    watch: PathContext['watch'],
    qualifications: SourceQualifications | undefined,
  ) {
    const policy = withLongPreRoll({ ...DEFAULT_STREAM_GATE_CONFIG, ...gate.policy });
    this.#gate = new ChannelGate({ ...gate, policy });
    this.#watch = watch;
    this.qualifications = qualifications;
  }

  applyPolicy(policy: Partial<GatePolicy>): void {
    this.#gate.applyPolicy(withLongPreRoll(policy));
  }

  decide(window: DecidedWindow): void {
    this.#decisions.push(window);
  }

  /** Sends a frame unless it has gone already. `stillWaits` is asked after each call out. */
  deliver(frame: PendingFrame, stillWaits: () => boolean): void {
    if (!frame.origin || frame.endSample <= this.#deliveredSamples) return;
    this.#deliveredSamples = frame.endSample;
    this.send(frame.pcm, frame.origin);
    if (stillWaits()) this.qualifications?.add(frame, frame.origin);
  }

  /** It is speech by the first window that reaches its end. */
  send(pcm: Int16Array, origin: AudioFrameOrigin): void {
    const covering = this.#decisions.findIndex(({ endSample }) => endSample >= origin.endSample);
    this.#decisions = this.#decisions.slice(covering);
    const overtaken = this.#watch();
    this.#gate.forFrame(() => {
      this.#gate.push(pcm, this.#decisions[0]?.active ?? false, origin);
      return !overtaken();
    });
  }

  reset(): void {
    this.#gate.renew();
    this.#decisions = [];
    this.#deliveredSamples = 0;
  }
}
