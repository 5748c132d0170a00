import type { CaptureError } from '#shared/audio/capture';
import type { TakeoverInfo } from '#shared/interview/takeover';
import type { InflightQa } from '#shared/questions/qa-save';

export interface InterviewTimerEvent {
  /** Whole seconds, paused ones left out. */
  elapsed: number;
  formatted: string;
}

export interface InterviewStateChange {
  state: 'active' | 'paused' | 'expired';
}

export interface InterviewActiveChange {
  active: boolean;
}

export type InterviewExpiredEvent = { reason: 'ended' } | ({ reason: 'taken-over' } & TakeoverInfo);

/** The login ended while an interview ran; the server's code where it gave one. */
export interface LoginExpiredNotice {
  errorCode?: string;
}

/** Asks the floating window whether the application may quit; acknowledged and answered by its id. */
export interface QuitConfirmRequest {
  id: string;
}

export interface QuitConfirmResult extends QuitConfirmRequest {
  end: boolean;
}

export interface InterviewEndRequest {
  /** What the server lacks. It waits on the disk, and holds nothing up. */
  inflight?: InflightQa[];
  takenOver?: boolean;
  review?: boolean;
  again?: boolean;
}

/** What the user chose when an interview ended; nothing where there was no choice. */
export interface InterviewEndedNotice {
  home?: boolean;
  review?: boolean;
  again?: boolean;
}

/** What a page must know of the core before it launches an interview. */
export interface InterviewLaunchState {
  active: boolean;
  starting: boolean;
  interviewId: string | null;
  practiceActive: boolean;
  /** Why the last start couldn't listen, if that is what ended it. */
  captureError?: CaptureError | undefined;
}

/** Whether an interview is in the way of a launch; `cleared` when a dead one was just given up. */
export interface LaunchPreparation {
  active: boolean;
  cleared?: true;
}
