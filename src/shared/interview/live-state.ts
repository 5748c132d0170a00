import type { TakeoverInfo } from '#shared/interview/takeover';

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
