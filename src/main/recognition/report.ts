import type { Connection } from '#shared/api/connection';
import { isRecord } from '#shared/base/is-record';
import { recognitionEndpoints } from '#shared/endpoints/recognition';
import {
  type AnonymousLatencyReport,
  anonymousReport,
  type LatencyRecorder,
  summaryLine,
} from '#shared/recognition/latency';
import {
  mostUsed,
  type SttReportBody,
  type SttUsageItem,
  usageInReport,
} from '#shared/recognition/usage';
import type { TranscriptStats } from './transcript/stats';

export interface SttUsageRecord {
  interviewId: string;
  /** Completes when the last run has stopped. */
  usage: Promise<SttUsageItem[]>;
  /** Read only after the usage has come, so that the last words count. */
  readonly stats?: TranscriptStats | undefined;
}

export interface SttLatencyState {
  interviewId: string;
  recorder: LatencyRecorder;
  /** Whether the server's last credentials asked for the figures. */
  metricsUpload: boolean;
}

export interface SttReportOptions {
  /** With the token that the interview had. */
  server: Connection;
  interviewId: string;
  usage: SttUsageRecord | undefined;
  latency: SttLatencyState | undefined;
  /** The user's consent. */
  latencyOptIn: boolean;
  appVersion: string;
  platform: string;
  log(line: string): void;
}

function foldCounters(recorder: LatencyRecorder, usage: SttUsageItem[], stats?: TranscriptStats) {
  for (const item of usage) {
    recorder.count('reconnect', item.reconnects);
    recorder.count('failover', item.failovers);
  }
  if (!stats) return;
  recorder.count('echoDropped', stats.echoDropped);
  recorder.count('recovered', stats.recovered);
  recorder.addGapSeconds(stats.gapSeconds);
}

/** Latency is the interviewer's channel's, so the provider that served it most names the figures. */
function primaryProvider(usage: SttUsageItem[]): { provider: string; model: string } {
  const item =
    mostUsed(usage.filter(({ channel }) => channel === 'interviewer')) ?? mostUsed(usage);
  return { provider: item?.provider ?? 'unknown', model: item?.model ?? 'unknown' };
}

/** The server would refuse the whole report for a name beyond these. */
function fitsServerCaps({ appVersion, model }: AnonymousLatencyReport): boolean {
  return (
    appVersion.length <= 32 &&
    /^(?:unknown|\d+\.\d+\.\d+(?:[-+][A-Za-z0-9.-]{1,20})?)$/.test(appVersion) &&
    /^[A-Za-z0-9._-]{1,50}$/.test(model)
  );
}

async function buildSttReportBody(options: SttReportOptions): Promise<SttReportBody | undefined> {
  const { interviewId, appVersion, platform, log } = options;
  const latency = options.latency?.interviewId === interviewId ? options.latency : undefined;
  const record = options.usage?.interviewId === interviewId ? options.usage : undefined;
  if (options.usage && !record) log('[SttReport] usage belongs to another interview, skipped');

  const usage = (await record?.usage.catch(() => [])) ?? [];
  if (latency) {
    foldCounters(latency.recorder, usage, record?.stats);
    log(summaryLine(latency.recorder.summary()));
  }
  if (usage.length === 0) return undefined;

  const body = { interviewId, appVersion, platform, usage: usageInReport(usage) };
  if (!options.latencyOptIn || !latency?.metricsUpload) return body;
  const meta = { appVersion, platform, ...primaryProvider(usage) };
  const figures = anonymousReport(latency.recorder.summary(), meta);
  if (fitsServerCaps(figures)) return { ...body, latency: figures };
  log('[SttReport] latency metadata over server caps, latency omitted');
  return body;
}

/** Gives the line that tells how it went. */
async function post(server: Connection, body: SttReportBody): Promise<string> {
  const reply = await server.open(recognitionEndpoints.report(body)).catch(() => undefined);
  if (!reply) return 'request failed (network/timeout)';
  if (!reply.ok) {
    reply.discard();
    return `rejected status=${reply.status}`;
  }
  const data = await reply.data().catch(() => undefined);
  const accepted = isRecord(data) ? data.latencyAccepted : undefined;
  const sent = `ok usage=${body.usage.length} latency=${body.latency ? 'sent' : 'none'}`;
  return typeof accepted === 'boolean' ? `${sent} latencyAccepted=${accepted}` : sent;
}

/** Tells the server what an interview used of recognition: once, without retry. Never fails. */
export async function sendSttReport(options: SttReportOptions): Promise<void> {
  try {
    const body = await buildSttReportBody(options);
    if (body) options.log(`[SttReport] ${await post(options.server, body)}`);
  } catch {
    try {
      options.log('[SttReport] failed');
    } catch {
      // The log itself is what failed: nobody is left to tell.
    }
  }
}
