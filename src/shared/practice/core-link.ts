import type { DeviceClass } from '#shared/api/interview';

/** What the main window and the core say to each other about a practice. */

/** The failures of capture that lie with the microphone, not with recognition. */
const MIC_CODES: readonly unknown[] = [
  'INPUT_CAPTURE_FAILED',
  'PERMISSION_CHECK',
  'NATIVE_MODULE',
  'INIT_FAIL',
];

export interface PracticeAttachRequest {
  sessionId: string;
  token: string;
}

export interface PracticeCaptureRequest extends PracticeAttachRequest {
  inputDeviceUid?: string | undefined;
}

export interface PracticeEndRequest extends PracticeAttachRequest {
  /** Counts only for a session that this run of the core hasn't measured itself. */
  nativeDurationSeconds?: number | undefined;
  /** It still waits for its last answer. `practice:replay-ends` sends it after that. */
  isHeldUp?: boolean | undefined;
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
}

export type PracticeExpiredEvent =
  | { reason: 'ended' | 'expired' | 'unauthorized' | 'gone' }
  | { reason: 'taken-over'; byDeviceClass: DeviceClass };

export function captureFailureReason(code: string | undefined): CaptureFailureReason {
  if (code === 'PERMISSION_MIC') return 'MIC_PERMISSION';
  return MIC_CODES.includes(code) ? 'MIC_UNAVAILABLE' : 'STT_UNAVAILABLE';
}
