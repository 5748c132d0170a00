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
  | { kind: 'opening'; isCalledOff: boolean }
  | { kind: 'open'; sessionId: string; driver: TurnEndDriver };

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
    const opening = { kind: 'opening' as const, isCalledOff: false };
    this.#state = opening;
    if (this.#closing) await this.#closing;
    setAudioContext(token, sessionId);
    const hasStarted = await startAudioPipeline({ mode: 'practice', inputDeviceUid }).catch(
      () => false,
    );
    if (hasStarted && !opening.isCalledOff) {
      this.#state = { kind: 'open', sessionId, driver: this.#newDriver() };
      return { ok: true };
    }
    const reason = captureFailureReason(hasStarted ? undefined : lastCaptureErrorCode());
    await this.#stopAndReport(sessionId);
    this.#state = { kind: 'closed' };
    return { ok: false, reason };
  }

  async close(): Promise<void> {
    const state = this.#state;
    if (state.kind === 'opening') state.isCalledOff = true;
    if (state.kind === 'open') {
      this.#state = { kind: 'closed' };
      state.driver.dispose();
      this.#closing = this.#stopAndReport(state.sessionId);
    }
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
