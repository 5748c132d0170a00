import { anyPage, event, floatingWindow, mainWindow } from '#shared/bridge/rows';
import type { NativeEndResolution } from '#shared/interview/held-ends';
import type {
  InterviewActiveChange,
  InterviewEndedNotice,
  InterviewExpiredEvent,
  InterviewStateChange,
  InterviewTimerEvent,
  LoginExpiredNotice,
} from '#shared/interview/live-state';

/** A live interview from its start to its end. */
export const interview = {
  requests: {
    'interview:start': anyPage(),
    'interview:end': anyPage(),
    'interview:drain': floatingWindow(),
    'interview:drained': floatingWindow(),
    'interview:save-rounds': anyPage(),
    'interview:drop-login': anyPage<[], unknown>(),
    'interview:is-active': anyPage<[], boolean>(),
    'interview:settle-ends': mainWindow<
      [login: { token: string; ownerId: string }],
      NativeEndResolution
    >(),
    'interview:context': anyPage(),
  },
  messages: {
    'interview:pause': anyPage<[]>(),
    'interview:resume': anyPage<[]>(),
  },
  events: {
    'interview:pairing': event(),
    'interview:context-changed': event(),
    'interview:timer': event<[InterviewTimerEvent]>(),
    'interview:expired': event<[InterviewExpiredEvent]>(),
    'interview:state': event<[InterviewStateChange]>(),
    'interview:ended': event<[notice?: InterviewEndedNotice]>(),
    'interview:login-expired': event<[LoginExpiredNotice]>(),
    'interview:active': event<[InterviewActiveChange]>(),
  },
};
