import { app } from 'electron';
import { reportClientError } from '#shared/endpoints/system';
import { jsonWithoutTokens } from '#shared/session/without-tokens';
import { API_BASE } from '../config/api-base';
import { appConfig } from '../config/load-config';
import { bareServer } from '../server';
import { clientReport, type ErrorReport } from './report-rules';

/**
 * Posts one record to the server's collector of failures. Nobody waits for it: whatever goes wrong
 * on the way is forgotten.
 */
export function postClientReport(
  report: ErrorReport,
  { internal, timeoutMs }: { internal: boolean; timeoutMs: number },
): void {
  if (!API_BASE) return;
  post(report, internal, timeoutMs).catch(() => {});
}

async function post(report: ErrorReport, internal: boolean, timeoutMs: number): Promise<void> {
  const facts = {
    platform: process.platform,
    appVersion: app.getVersion() || appConfig.version,
    internal,
  };
  const record = JSON.parse(jsonWithoutTokens(clientReport(report, facts)));
  await bareServer().send(reportClientError(record, timeoutMs));
}
