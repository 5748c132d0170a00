import { type Call, type CallOptions, get, post } from '../api/call';
import type { ClientErrorReport } from '../api/system';

export const systemEndpoints = {
  /** Any reply of the server says that it is there. */
  healthCheck: (limits?: Pick<CallOptions, 'timeoutMs'>) => get('/system/health', limits),
};

/** Only the core reports failures, and never with a token. */
export const reportClientError = (report: ClientErrorReport, timeoutMs: number): Call =>
  post('/system/client-error', report, { timeoutMs });
