import { anyPage, event } from '#shared/bridge/rows';

/** The questions that are noticed, and their answers. */
export const questions = {
  requests: {
    'interview:ask': anyPage(),
    'interview:expand': anyPage(),
    'interview:regenerate': anyPage(),
  },
  messages: {},
  events: {
    'question:new': event(),
    'question:text': event(),
    'question:round-state': event(),
    'answer:chunk': event(),
    'answer:error': event(),
    'answer:skipped': event(),
    'expansion:chunk': event(),
  },
};
