import { anyPage, event, mainWindow } from '#shared/bridge/rows';

/** Answers that draw on knowledge bases. */
export const knowledge = {
  requests: {
    'knowledge-history:recover': mainWindow(),
    'knowledge-history:invalidate': mainWindow(),
    'knowledge-answer:state': anyPage(),
    'knowledge-answer:recover': anyPage(),
    'knowledge-answer:cancel': anyPage(),
    'knowledge-expansion:state': anyPage(),
    'knowledge-expansion:recover': anyPage(),
    'knowledge-expansion:cancel': anyPage(),
    'knowledge-expansion:dismiss': anyPage(),
  },
  messages: {},
  events: {
    'knowledge-answer:update': event(),
    'knowledge-expansion:update': event(),
  },
};
