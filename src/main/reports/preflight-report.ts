import { isRecord } from '#shared/base/is-record';
import {
  PREFLIGHT_DURATION_BUCKETS,
  PREFLIGHT_OUTCOMES,
  type PreflightReport,
} from '#shared/launch/preflight-checks';
import { systemClock } from '../time/system-clock';
import { postClientReport } from './client-report';
import { currentRunIsInternal } from './report-error';

/** A page that checks again and again tells the server nothing new. */
const WINDOW_MS = 60_000;
const MAX_PER_WINDOW = 3;
const TRACK_TIMEOUT_MS = 4000;

const CHECKS = ['server', 'account'] as const;

export function parsePreflightReport(input: unknown): PreflightReport | undefined {
  if (!isRecord(input)) return undefined;
  const { check, result, duration } = input;
  const report = {
    check: CHECKS.find((known) => known === check),
    result: PREFLIGHT_OUTCOMES.find((known) => known === result),
    duration: PREFLIGHT_DURATION_BUCKETS.find((known) => known === duration),
  };
  return report.check && report.result && report.duration ? (report as PreflightReport) : undefined;
}

const sentMs = new Map<string, readonly number[]>();

export function allowPreflightReport(key: string, nowMs: number): boolean {
  const recent = (sentMs.get(key) ?? []).filter((timeMs) => nowMs - timeMs < WINDOW_MS);
  const allowed = recent.length < MAX_PER_WINDOW;
  sentMs.set(key, allowed ? [...recent, nowMs] : recent);
  return allowed;
}

/** Passes the outcome of a page's check before an interview on to the server. */
export function handlePreflightReport(report: PreflightReport): void {
  const key = `${report.check}:${report.result}`;
  if (!allowPreflightReport(key, systemClock.now())) return;
  postClientReport(
    { kind: 'preflight_event', message: key, context: { ...report } },
    { internal: currentRunIsInternal(), timeoutMs: TRACK_TIMEOUT_MS },
  );
}
