import { event, floatingWindow, mainWindow, trustedPage } from '#shared/bridge/rows';
import type { InterviewContext, InterviewStartRequest } from '#shared/interview/context';
import type { NativeEndResolution } from '#shared/interview/held-ends';
import type {
  InterviewActiveChange,
  InterviewEndedNotice,
  InterviewEndRequest,
  InterviewExpiredEvent,
  InterviewStateChange,
  InterviewTimerEvent,
  LoginExpiredNotice,
} from '#shared/interview/live-state';
import type { PairUpdate } from '#shared/interview/phone-pair';
import type { TranscriptDrain } from '#shared/interview/transcript-drain';
import type { InflightQa } from '#shared/questions/qa-save';
import type { SignOutReason } from '#shared/session/sign-out';

/** A live interview from its start to its end. */
export const interview = {
  requests: {
    /** True when the interview runs. */
    'interview:start': trustedPage<[request: InterviewStartRequest], boolean>(),
    /** Fails with STT_DRAIN_PENDING, and can then be asked for again. */
    'interview:end': trustedPage<[request?: InterviewEndRequest], { duration: number }>(),
    /** True once the page holds the whole transcript. Fails with STT_DRAIN_PENDING. */
    'interview:drain': floatingWindow<[which: { interviewId: string }], boolean>(),
    'interview:drained': floatingWindow<[barrier: TranscriptDrain], boolean>(),
    /** Gives the numbers of those that a firewall keeps back. Fails with QA_SAVE_PENDING. */
    'interview:save-rounds': trustedPage<
      [rounds: { interviewId: string; inflight: InflightQa[] }],
      number[]
    >(),
    'interview:drop-login': trustedPage<[SignOutReason], { ok: true }>(),
    'interview:is-active': trustedPage<[], boolean>(),
    'interview:settle-ends': mainWindow<
      [login: { token: string; ownerId: string }],
      NativeEndResolution
    >(),
    /** A floating page that asks is also told the clock, a pause and an expiry, as events. */
    'interview:context': trustedPage<[], InterviewContext | null>(),
  },
  messages: {
    'interview:pause': trustedPage<[]>(),
    'interview:resume': trustedPage<[]>(),
  },
  events: {
    'interview:pairing': event<[PairUpdate]>(),
    'interview:context-changed': event<[InterviewContext]>(),
    'interview:timer': event<[InterviewTimerEvent]>(),
    'interview:expired': event<[InterviewExpiredEvent]>(),
    'interview:state': event<[InterviewStateChange]>(),
    'interview:ended': event<[notice?: InterviewEndedNotice]>(),
    'interview:login-expired': event<[LoginExpiredNotice]>(),
    'interview:active': event<[InterviewActiveChange]>(),
  },
};
