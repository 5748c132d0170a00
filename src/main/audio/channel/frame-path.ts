import type { AudioFrameOrigin } from '#shared/audio/audio-origin';
import { DEFAULT_HYSTERESIS_CONFIG, Hysteresis } from '#shared/audio/hysteresis';
import type { ChannelGate } from './channel-gate';
import type { EchoCoordinator } from './echo-coordinator';
import type { SpeechFlag } from './speech-flag';
import type { JudgedWindow } from './speech-windows';

/** The interviewer's words go out sooner than they count as speech: every moment is the answer's. */
const INTERVIEWER_DELIVERY_ON_MS = 160;

export interface DecidedWindow extends JudgedWindow {
  /** Its end, in the stream's own time. */
  readonly streamMs: number;
  /** What the channel's hysteresis makes of it. */
  readonly active: boolean;
}

/** 100 ms that wait until every window over them is decided. */
export interface PendingFrame {
  readonly pcm: Int16Array;
  readonly endSample: number;
  readonly queuedAt: number;
  /** The acoustic evidence's epoch when the frame was complete; −1 without any evidence. */
  readonly acousticEpoch: number;
  readonly origin?: AudioFrameOrigin;
}

/** What a pipeline gives its parts. */
export interface PathContext {
  readonly gate: ChannelGate;
  readonly speech: SpeechFlag;
  now(): number;
  /**
   * A part calls this before it calls anything outside, which may reset the source or the evidence.
   * Afterwards it asks the returned function whether that has happened, and then drops its work.
   */
  watch(): () => boolean;
}

/** How one kind of channel gets from decided windows to frames in its gate. */
export interface FramePath {
  decide(window: DecidedWindow): void;
  /** The samples to gate in place of the frame's own; nothing while it has to wait for them. */
  prepare?(frame: PendingFrame, forced: boolean): Int16Array | undefined;
  gate(frame: PendingFrame): void;
  /** Time has passed, and the frames that could go are gone. */
  refresh?(framesWait: boolean): void;
  /** The acoustic evidence has begun anew. */
  forgetEvidence?(): void;
  /** Windows have passed without a decision. */
  onWindowsSkipped?(): void;
  /** The source begins anew. */
  reset(): void;
}

/** A microphone that hears nobody but its owner. */
export class PlainPath implements FramePath {
  readonly #context: PathContext;

  constructor(context: PathContext) {
    this.#context = context;
  }

  decide({ active }: DecidedWindow): void {
    this.#context.speech.set(active);
  }

  gate({ pcm, origin }: PendingFrame): void {
    const { gate, speech } = this.#context;
    gate.push(pcm, speech.active, origin);
  }

  reset(): void {}
}

const newDeliveryHysteresis = () =>
  new Hysteresis({ ...DEFAULT_HYSTERESIS_CONFIG, onMs: INTERVIEWER_DELIVERY_ON_MS });

/** The system output: never held, and the reference by which the microphone's echo is known. */
export class InterviewerPath implements FramePath {
  readonly #context: PathContext;
  readonly #echo: EchoCoordinator | undefined;
  readonly #onDelivery: (active: boolean) => void;
  #delivery = newDeliveryHysteresis();

  constructor(
    context: PathContext,
    echo: EchoCoordinator | undefined,
    onDelivery: (active: boolean) => void,
  ) {
    this.#context = context;
    this.#echo = echo;
    this.#onDelivery = onDelivery;
  }

  decide({ prob, rms, streamMs, active }: DecidedWindow): void {
    const delivery = this.#delivery;
    if (delivery.update(prob, streamMs).edge) this.#onDelivery(delivery.active);
    if (delivery !== this.#delivery) return;
    this.#echo?.publishInterviewer(prob, rms);
    this.#context.speech.set(active);
  }

  gate({ pcm, origin }: PendingFrame): void {
    this.#context.gate.push(pcm, this.#delivery.active, origin);
  }

  onWindowsSkipped(): void {
    this.#echo?.invalidateInterviewer();
  }

  reset(): void {
    const wasDelivering = this.#delivery.active;
    this.#delivery = newDeliveryHysteresis();
    if (wasDelivering) this.#onDelivery(false);
    this.#echo?.invalidateInterviewer();
  }
}
