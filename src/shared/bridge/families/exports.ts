import { mainWindow, trustedPage } from '#shared/bridge/rows';
import type { AccountExportSaveRequest } from '#shared/history/account-export';
import type { ResumePdfReply, ResumePdfRequest } from '#shared/resumes/pdf-file';

/** Files that the core writes for the user. */
export const exports = {
  requests: {
    'export:resume-pdf': trustedPage<[request: ResumePdfRequest], ResumePdfReply>(),
    /** Not saved when the user has left the dialog; anything else fails with its EXPORT_ code. */
    'export:account-data': mainWindow<[request: AccountExportSaveRequest], { saved: boolean }>(),
    'export:invalidate': mainWindow<[], { ok: boolean }>(),
  },
  messages: {},
  events: {},
};
