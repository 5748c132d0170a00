import type { CaptureSnapshot } from '#shared/ambient/capture';
import { anyPage, event, mainWindow } from '#shared/bridge/rows';

/** The ambient sound, which must be silent while anything is captured. */
export const ambient = {
  requests: {
    'ambient:capture-state': anyPage<[], CaptureSnapshot>(),
  },
  messages: {
    'ambient:muted': mainWindow<[sequence: number]>(),
  },
  events: {
    /** The page answers `ambient:muted` with the same number once it has obeyed. */
    'ambient:state': event<[CaptureSnapshot & { seq: number }]>(),
  },
};
