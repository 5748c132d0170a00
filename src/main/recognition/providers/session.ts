import type { AudioWrite } from '#shared/audio/audio-source-ledger';
import type { SttChannel } from '#shared/audio/channel';
import { SAMPLE_RATE } from '#shared/audio/units';
import type { SttProvider } from '#shared/recognition/credentials';
import type { LanePartial, LaneSentence, SessionState } from '#shared/recognition/lane-event';
import type { Clock } from '#shared/time/clock';
import type { AudioPiece } from '../audio-queue';

/** What both providers' sessions look like from outside. Nobody else speaks their protocols. */

export const CONNECT_TIMEOUT_MS = 10_000;
export const FINISH_TIMEOUT_MS = 5000;
/** How much audio a session keeps while it can't write. */
export const MAX_WAITING_SAMPLES = 30 * SAMPLE_RATE;

type AsrOpenErrorCode = 'ABORTED' | 'TIMEOUT' | 'NETWORK' | 'AUTH' | 'TASK_FAILED';

export class AsrOpenError extends Error {
  override readonly name = 'AsrOpenError';
  readonly code: AsrOpenErrorCode;

  constructor(code: AsrOpenErrorCode, detail: string = code) {
    super(detail);
    this.code = code;
  }
}

/** Raised at once, also from inside the listener's own calls, and free to call the session again. */
export interface SessionEvents {
  /** "closed" comes exactly once, and last: the open sentence is raised before it. */
  onState(state: SessionState): void;
  onPartial(partial: LanePartial): void;
  onSentence(sentence: LaneSentence): void;
  /** The seconds billed so far; each report is larger than the one before. */
  onUsage(billedSeconds: number): void;
  /** Every sample handed to the socket, by its position in the session's stream. */
  onAudioWritten?(write: AudioWrite, cameAtMs: number): void;
  /** Audio that the session took and has given up, silence included. */
  onLost?(audio: readonly AudioPiece[]): void;
}

export interface SessionOptions {
  channel: SttChannel;
  clock: Clock;
  events: SessionEvents;
}

/** What was written after the end of the last final sentence. */
export interface UnacknowledgedAudio {
  audio: AudioPiece[];
  /** Where it begins in the session's stream. */
  startMs: number;
  /** Older samples of that kind, for which there was no room. */
  droppedSamples: number;
}

/** Used once: one `open`, one close. */
export interface ProviderSession {
  readonly provider: SttProvider;
  /** Completes when the session is ready. When it fails with an `AsrOpenError`, it has closed. */
  open(): Promise<void>;
  /** Holds the frame until the session is ready. Throws when the socket refuses it. */
  send(frame: AudioPiece): void;
  keepAlive(): void;
  /** Lets the last results come back, and completes when the session has closed. Never fails. */
  finish(): Promise<void>;
  abort(reason: string): void;
  /** When the last message came. Messages that raise no event count too. */
  readonly lastServerMessageAt?: number | undefined;
  /** Nothing more will come of what it was sent. Only one that repeats lost audio by itself can tell. */
  readonly isIdle?: boolean;
  /** After the close, once. A session without it repeats lost audio by itself. */
  takeUnacknowledgedAudio?(): UnacknowledgedAudio;
  /** After the close, once: what it got no line for. The next session is to hear it. */
  takeUnsentAudio?(): AudioPiece[];
}

/** The two ends of a promise that events will settle. */
export interface Outcome {
  resolve(): void;
  reject(error: AsrOpenError): void;
}
