import { anyPage, event } from '#shared/bridge/rows';

/** Pictures of the screen, and the answers to them. */
export const screenshot = {
  requests: {
    'interview:cancel-auto-capture': anyPage(),
    'screenshot:select-region': anyPage(),
    'screenshot:capture-full': anyPage(),
    'screenshot:region-selected': anyPage(),
    'screenshot:cancel-selection': anyPage(),
  },
  messages: {},
  events: {
    'screenshot:captured': event(),
    'screenshot:chunk': event(),
    'screenshot:done': event(),
    'screenshot:error': event(),
    'screenshot:countdown': event(),
    'screenshot:countdown-cancelled': event(),
  },
};
