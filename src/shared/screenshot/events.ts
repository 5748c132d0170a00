/** A region in a display's own coordinates: device-independent pixels from its top left corner. */
export interface SelectionRect {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Whether a capture was begun or taken. Its outcome comes as events. */
export type CaptureReply = { ok: true } | { ok: false; error?: string; code?: string };

/** A picture was taken and is on its way to the server. */
export interface ScreenshotCaptureEvent {
  /** Names the capture in all later events; with knowledge, it is the operation's id too. */
  requestId: string;
  /** A JPEG. */
  thumbnailBase64: string;
  knowledge: boolean;
  interviewId: string;
}

/**
 * One record of the analysis as the server wrote it. The `data` of the type "question-identified"
 * holds `questionText`, `questionType` and maybe `choice`; that of any other holds a `chunk` of
 * the answer.
 */
export interface ScreenshotAnalyzeChunk {
  requestId: string;
  type?: unknown;
  data?: unknown;
}

export interface ScreenshotAnalyzeDone {
  requestId: string;
  /** The record that the server saved; none when the stream just ended. */
  qaId?: string;
}

export interface ScreenshotAnalyzeError {
  /** None when the capture wasn't even begun. */
  requestId?: string;
  /** It failed before anything was uploaded. */
  phase?: 'capture';
  /** "PERMISSION_DENIED", "DISPLAY_MATCH_FAILED", "CONTENT_BLOCKED", or the system's own. */
  code?: string;
  message: string;
  /** The message may be shown as it stands. */
  userFacing?: boolean;
}

/** The interviewer's words have started a countdown, at whose end the screen is captured. */
export interface ScreenshotCountdownEvent {
  requestId: string;
  countdownMs: number;
  matchedPhrase: string;
}
