import { anyPage, event } from '#shared/bridge/rows';

/** Devices, levels and what is wrong with the sound. */
export const audio = {
  requests: {
    'audio:devices': anyPage(),
    'audio:start-preview': anyPage(),
    'audio:stop-preview': anyPage(),
    'audio:switch-device': anyPage(),
    'audio:state': anyPage(),
    'audio:loopback-diagnostics': anyPage(),
  },
  messages: {},
  events: {
    'audio:speaking-side': event(),
    'audio:mic-issue': event(),
    'audio:interviewer-frames': event(),
    'audio:input-level': event(),
    'audio:output-level': event(),
  },
};
