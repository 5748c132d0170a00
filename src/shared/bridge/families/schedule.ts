import { event, mainWindow, ownRule } from '#shared/bridge/rows';

/** Reminders of rounds, and their cards. */
export const schedule = {
  requests: {
    'reminder:hand-over': mainWindow(),
    'reminder:clear': mainWindow(),
    'reminder:take-summary': mainWindow(),
    'reminder:card': ownRule(),
    'reminder:card-action': ownRule(),
  },
  messages: {},
  events: {
    'reminder:summary': event(),
    'reminder:open-entry': event(),
    'reminder:card-changed': event(),
  },
};
