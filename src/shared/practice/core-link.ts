import type { DeviceClass } from '#shared/api/interview';
import type { PracticeAnswerRequest } from './records';

/** What the main window and the core say to each other about a practice. */

/** The failures of capture that lie with the microphone, not with recognition. */
const MIC_CODES: readonly unknown[] = [
  'INPUT_CAPTURE_FAILED',
  'PERMISSION_CHECK',
  'NATIVE_MODULE',
  'INIT_FAIL',
];

/** Somebody's practice. */
export interface OwnedPractice {
  sessionId: string;
  ownerId: string;
}

/** What has been typed and said for a question, and isn't on the server yet. */
export interface AnswerInHand {
  turnId: string;
  request: PracticeAnswerRequest;
}

export interface PracticeAttachRequest extends OwnedPractice {
  token: string;
}

export interface PracticeCaptureRequest extends PracticeAttachRequest {
  inputDeviceUid?: string | undefined;
}

export interface PracticeEndRequest extends OwnedPractice {
  /** None once they have signed out: the core knows their newest. */
  token?: string | undefined;
  /** Counts only for a session that this run of the core hasn't measured itself. */
  nativeDurationSeconds?: number | undefined;
}

export type CaptureFailureReason = 'MIC_PERMISSION' | 'MIC_UNAVAILABLE' | 'STT_UNAVAILABLE';

export type PracticeAttachResult = { ok: true } | { ok: false; reason: 'BUSY' };
export type PracticeCaptureResult =
  PracticeAttachResult | { ok: false; reason: CaptureFailureReason };

export interface PracticeEndResult {
  /** It was written to disk, so that a later start can send it. */
  durable: boolean;
  /** The server has confirmed it, or no longer knows the session. */
  ended: boolean;
  /** The server has got the answer that was left with the core. */
  saved: boolean;
}

export type PracticeExpiredEvent =
  | { reason: 'ended' | 'expired' | 'unauthorized' | 'gone' }
  | { reason: 'taken-over'; byDeviceClass: DeviceClass };

export function captureFailureReason(code: string | undefined): CaptureFailureReason {
  if (code === 'PERMISSION_MIC') return 'MIC_PERMISSION';
  return MIC_CODES.includes(code) ? 'MIC_UNAVAILABLE' : 'STT_UNAVAILABLE';
}
