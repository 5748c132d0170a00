import { mainWindow, trustedPage } from '#shared/bridge/rows';
import type { ResumePdfReply, ResumePdfRequest } from '#shared/resumes/pdf-file';

/** Files that the core writes for the user. */
export const exports = {
  requests: {
    'export:resume-pdf': trustedPage<[request: ResumePdfRequest], ResumePdfReply>(),
    'export:account-data': mainWindow(),
    'export:invalidate': mainWindow(),
  },
  messages: {},
  events: {},
};
