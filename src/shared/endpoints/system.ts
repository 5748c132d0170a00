import { type Call, type CallOptions, get, post } from '../api/call';
import { ApiFailure } from '../api/failure';
import type { ClientErrorReport } from '../api/system';

export const systemEndpoints = {
  /** Any reply says that the server is there, but for a page: a hotel's network sends one in its place. */
  healthCheck: (limits?: Pick<CallOptions, 'timeoutMs'>): Call => ({
    ...get('/system/health', limits),
    async read(reply) {
      const text = await reply.text();
      if (text.trimStart().startsWith('<')) throw new ApiFailure('unreadable');
    },
  }),
};

/** Only the core reports failures, and never with a token. */
export const reportClientError = (report: ClientErrorReport, timeoutMs: number): Call =>
  post('/system/client-error', report, { timeoutMs });
