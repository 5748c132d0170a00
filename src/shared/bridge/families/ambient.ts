import { anyPage, event, mainWindow } from '#shared/bridge/rows';

/** The ambient sound, which must be silent while anything is captured. */
export const ambient = {
  requests: {
    'ambient:capture-state': anyPage(),
  },
  messages: {
    'ambient:muted': mainWindow<[sequence: number]>(),
  },
  events: {
    'ambient:state': event(),
  },
};
