import { type Call, get, post } from '../api/call';
import type { ClientErrorReport } from '../api/system';

export const systemEndpoints = {
  healthCheck: () => get('/system/health'),
};

/** Only the core reports failures, and never with a token. */
export const reportClientError = (report: ClientErrorReport, timeoutMs: number): Call =>
  post('/system/client-error', report, { timeoutMs });
