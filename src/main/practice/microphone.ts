import {
  captureFailureReason,
  type PracticeCaptureRequest,
  type PracticeCaptureResult,
} from '#shared/practice/core-link';
import { TurnEndDriver } from '#shared/practice/turn-end-driver';
import type { Clock } from '#shared/time/clock';
import type * as audio from '../audio/index';

type PracticeAudio = Pick<
  typeof audio,
  | 'setAudioContext'
  | 'startAudioPipeline'
  | 'stopAudioPipeline'
  | 'setPracticeListening'
  | 'requestPracticeTurnProb'
> & {
  lastCaptureErrorCode(): string | undefined;
  /** Before the stop; what it gives is called after the stop. */
  prepareSttReport(sessionId: string): () => unknown;
};

type MicrophoneState =
  | { kind: 'closed' }
  /** For the capture before this one, which is still winding down. */
  | { kind: 'waiting' }
  | { kind: 'opening'; sessionId: string }
  | { kind: 'open'; sessionId: string; driver: TurnEndDriver };

const CALLED_OFF = { ok: false, reason: captureFailureReason(undefined) } as const;

/** The capture of a practice, with the watch for the end of each answer. */
export class PracticeMicrophone {
  readonly #audio: PracticeAudio;
  readonly #clock: Clock;
  readonly #onTurnEnd: () => void;
  #state: MicrophoneState = { kind: 'closed' };
  /** Recognition takes a while to wind down, and gives up its login when it is through. */
  #closing: Promise<void> | undefined;

  constructor(practiceAudio: PracticeAudio, clock: Clock, onTurnEnd: () => void) {
    this.#audio = practiceAudio;
    this.#clock = clock;
    this.#onTurnEnd = onTurnEnd;
  }

  get isBusy(): boolean {
    return this.#state.kind !== 'closed';
  }

  get driver(): TurnEndDriver | undefined {
    return this.#state.kind === 'open' ? this.#state.driver : undefined;
  }

  async open(request: PracticeCaptureRequest): Promise<PracticeCaptureResult> {
    const { sessionId, token, inputDeviceUid } = request;
    const { setAudioContext, startAudioPipeline, lastCaptureErrorCode } = this.#audio;
    const waiting: MicrophoneState = { kind: 'waiting' };
    this.#state = waiting;
    if (this.#closing) await this.#closing;
    if (this.#state !== waiting) return CALLED_OFF;

    const opening: MicrophoneState = { kind: 'opening', sessionId };
    this.#state = opening;
    setAudioContext(token, sessionId);
    const hasStarted = await startAudioPipeline({ mode: 'practice', inputDeviceUid }).catch(
      () => false,
    );
    // Whoever called it off has stopped the capture. What runs by now is somebody else's.
    if (this.#state !== opening) return CALLED_OFF;
    if (hasStarted) {
      this.#state = { kind: 'open', sessionId, driver: this.#newDriver() };
      return { ok: true };
    }
    const reason = captureFailureReason(lastCaptureErrorCode());
    await this.close();
    return { ok: false, reason };
  }

  /** Stops at once, also a capture whose device is still opening. */
  async close(): Promise<void> {
    const state = this.#state;
    this.#state = { kind: 'closed' };
    if (state.kind === 'open') state.driver.dispose();
    if ('sessionId' in state) this.#closing = this.#stopAndReport(state.sessionId);
    await this.#closing;
  }

  hear(...[name, event]: audio.PracticeCaptureEvent): void {
    if (name === 'practice:speech-edge') this.driver?.speech(event.active);
    if (name === 'practice:transcript' && event.type === 'sentence') {
      this.driver?.sentence(event.sentence.text);
    }
  }

  #newDriver(): TurnEndDriver {
    return new TurnEndDriver({
      clock: this.#clock,
      askTurnProb: this.#audio.requestPracticeTurnProb,
      applyListening: this.#audio.setPracticeListening,
      onTurnEnd: this.#onTurnEnd,
    });
  }

  /** The report needs the login, which the stop forgets, and the usage, which the stop completes. */
  async #stopAndReport(sessionId: string): Promise<void> {
    const sendReport = this.#audio.prepareSttReport(sessionId);
    await this.#audio.stopAudioPipeline().catch(() => {});
    sendReport();
  }
}
