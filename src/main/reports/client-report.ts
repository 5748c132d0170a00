import { app } from 'electron';
import { jsonWithoutTokens } from '#shared/session/without-tokens';
import { API_BASE } from '../config/api-base';
import { appConfig } from '../config/load-config';
import { backgroundClock } from '../time/system-clock';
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
  const abort = new AbortController();
  const timer = backgroundClock.setTimeout(() => abort.abort(), timeoutMs);
  try {
    const response = await fetch(`${API_BASE}/system/client-error`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: jsonWithoutTokens(clientReport(report, facts)),
      signal: abort.signal,
    });
    await response.body?.cancel();
  } finally {
    backgroundClock.clearTimeout(timer);
  }
}
