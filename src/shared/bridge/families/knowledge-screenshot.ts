import { anyPage, event } from '#shared/bridge/rows';

/** Answers to pictures that draw on knowledge bases. */
export const knowledgeScreenshot = {
  requests: {
    'knowledge-screenshot:state': anyPage(),
    'knowledge-screenshot:recover': anyPage(),
    'knowledge-screenshot:select': anyPage(),
    'knowledge-screenshot:generate': anyPage(),
    'knowledge-screenshot:cancel': anyPage(),
    'knowledge-screenshot-retry:state': anyPage(),
    'knowledge-screenshot-retry:generate': anyPage(),
    'knowledge-screenshot-retry:recover': anyPage(),
    'knowledge-screenshot-retry:cancel': anyPage(),
  },
  messages: {},
  events: {
    'knowledge-screenshot:update': event(),
    'knowledge-screenshot-retry:update': event(),
  },
};
