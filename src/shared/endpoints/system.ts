import { type Call, type CallOptions, get, post } from '../api/call';
import type { ClientErrorReport } from '../api/system';

export const systemEndpoints = {
  /** The page of a hotel's network, which comes in place of any reply, is none. */
  healthCheck: (limits?: Pick<CallOptions, 'timeoutMs'>): Call => ({
    ...get('/system/health', limits),
    read: (reply) => reply.json(),
  }),
};

/** Only the core reports failures, and never with a token. */
export const reportClientError = (report: ClientErrorReport, timeoutMs: number): Call =>
  post('/system/client-error', report, { timeoutMs });
