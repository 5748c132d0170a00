import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';
import { isInternalRun, type ReportContext } from '#shared/reports/internal-run';
import { systemClock } from '../time/system-clock';
import { postClientReport } from './client-report';
import { describeThrown, type ErrorReport, RecentReports } from './report-rules';

/**
 * Tells the server about failures that nobody would report: without waiting, without trying again
 * and without ever showing up. Safe to call from anywhere, also while something else is failing.
 */

const POST_TIMEOUT_MS = 5000;

const recent = new RecentReports();

export function reportError(report: ErrorReport): void {
  if (!recent.admit(report, systemClock.now())) return;
  postClientReport(report, { internal: currentRunIsInternal(), timeoutMs: POST_TIMEOUT_MS });
}

export function reportException(kind: string, error: unknown, context?: ReportContext): void {
  reportError({ kind, ...describeThrown(error), ...(context && { context }) });
}

let internal: boolean | undefined;

export function currentRunIsInternal(): boolean {
  internal ??= isInternalRun({
    env: process.env,
    argv: process.argv,
    isPackaged: app.isPackaged,
    packageName: packageName(),
  });
  return internal;
}

function packageName(): string | null {
  try {
    const manifest: unknown = JSON.parse(
      readFileSync(join(app.getAppPath(), 'package.json'), 'utf8'),
    );
    const name = (manifest as { name?: unknown } | null)?.name;
    return typeof name === 'string' ? name : null;
  } catch {
    return null;
  }
}
