import { LatencyRecorder, summaryLine } from '#shared/recognition/latency';
import { mergeUsageSummaries, type SttUsageItem } from '#shared/recognition/usage';
import { type Clock, within } from '#shared/time/clock';
import type { LiveContext } from '../../activity/live-context';
import {
  type SttLatencyState,
  type SttUsageRecord,
  sumTranscriptStats,
  type TranscriptStats,
} from '../../recognition/index';

/** Quitting waits no longer for the server to take a report. */
const STT_REPORT_QUIT_WAIT_MS = 1500;

export interface UsageReport {
  readonly token: string;
  readonly interviewId: string;
  readonly usage: SttUsageRecord | undefined;
  readonly latency: SttLatencyState | undefined;
}

interface RunUsage {
  /** Completes when the run has said its last words. */
  readonly usage: Promise<SttUsageItem[]>;
  /** The forwarder's own, which goes on counting until then. */
  readonly stats: TranscriptStats;
}

export function logLatencySummary(latency: SttLatencyState | undefined): void {
  if (latency) console.log(summaryLine(latency.recorder.summary()));
}

/** What one interview has used of recognition, over however many runs it had, until it is reported. */
export class UsageBook {
  readonly #live: LiveContext;
  readonly #clock: Clock;
  readonly #send: (report: UsageReport) => Promise<void>;
  #runs: { interviewId: string; parts: RunUsage[] } | undefined;
  #latency: SttLatencyState | undefined;
  #lastReport: Promise<unknown> = Promise.resolve();

  constructor(live: LiveContext, clock: Clock, send: (report: UsageReport) => Promise<void>) {
    this.#live = live;
    this.#clock = clock;
    this.#send = send;
  }

  latencyOf(interviewId: string): SttLatencyState {
    if (this.#latency?.interviewId !== interviewId) {
      this.#latency = { interviewId, recorder: new LatencyRecorder(), metricsUpload: false };
    }
    return this.#latency;
  }

  takeLatency(): SttLatencyState | undefined {
    const latency = this.#latency;
    this.#latency = undefined;
    return latency;
  }

  record(interviewId: string, part: RunUsage): void {
    const earlier = this.#runs?.interviewId === interviewId ? this.#runs.parts : [];
    this.#runs = { interviewId, parts: [...earlier, part] };
  }

  /** Completes when every run that has been torn down has said its last words. */
  async settled(): Promise<void> {
    await Promise.allSettled(this.#runs?.parts.map(({ usage }) => usage) ?? []);
  }

  /**
   * A report needs the token, which a stop forgets, and the usage, which only a stop completes. So
   * it is prepared before the stop, and what this gives is called after it.
   */
  prepareReport(interviewId: string, { skipIfEmpty = false } = {}): () => void {
    const live = this.#live;
    const kept = live.stoppedReportAuth;
    live.stoppedReportAuth = undefined;
    const token =
      (live.interviewIdRef === interviewId && live.authToken) ||
      (kept?.interviewId === interviewId && kept.token);

    return () => {
      if (live.stoppedReportAuth?.interviewId === interviewId) live.stoppedReportAuth = undefined;
      try {
        const usage = this.#soFar();
        const latency = this.takeLatency();
        if (!token || !interviewId || (skipIfEmpty && !usage)) logLatencySummary(latency);
        else this.#lastReport = this.#send({ token, interviewId, usage, latency }).catch(() => {});
      } catch {
        console.warn('[SttReport] prepare failed');
      }
    };
  }

  async waitForPendingReport(maxMs = STT_REPORT_QUIT_WAIT_MS): Promise<void> {
    await within(this.#clock, maxMs, this.#lastReport);
  }

  #soFar(): SttUsageRecord | undefined {
    if (!this.#runs) return undefined;
    const { interviewId, parts } = this.#runs;
    return {
      interviewId,
      usage: Promise.all(parts.map(({ usage }) => usage)).then(mergeUsageSummaries),
      get stats() {
        return sumTranscriptStats(parts.map(({ stats }) => stats));
      },
    };
  }
}
