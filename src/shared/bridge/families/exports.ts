import { mainWindow, trustedPage } from '#shared/bridge/rows';

/** Files that the core writes for the user. */
export const exports = {
  requests: {
    'export:resume-pdf': trustedPage(),
    'export:account-data': mainWindow(),
    'export:invalidate': mainWindow(),
  },
  messages: {},
  events: {},
};
