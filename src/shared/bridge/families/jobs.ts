import { event, mainWindow } from '#shared/bridge/rows';
import type { MatchEntry } from '#shared/jobs/entry-link';

/** The link that leads to the jobs. */
export const jobs = {
  requests: {
    'jobs:take-link': mainWindow<[], boolean>(),
    'jobs:take-match-entry': mainWindow<[], MatchEntry>(),
  },
  messages: {},
  events: {
    'jobs:link-arrived': event<[]>(),
  },
};
