import { anyPage, event } from '#shared/bridge/rows';
import type { Prefs, PrefsPatch, PrefsUpdateResult } from '#shared/prefs/prefs';
import type { PrivacyStatus } from '#shared/privacy/privacy-status';

/** The preferences, and what they mean for privacy. */
export const prefs = {
  requests: {
    'prefs:read': anyPage<[], Prefs>(),
    'prefs:update': anyPage<[patch: PrefsPatch], PrefsUpdateResult>(),
    'privacy:status': anyPage<[options?: { checkDevice?: boolean }], PrivacyStatus>(),
  },
  messages: {},
  events: {
    'prefs:patch': event<[patch: PrefsPatch]>(),
  },
};
