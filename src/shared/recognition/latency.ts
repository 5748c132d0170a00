/*
 * Collects the times of each round in a LatencyRecorder and turns them into log lines and an
 * anonymous report. A round is opened with begin, and later times are added with mark, which does
 * nothing for a round that was not begun. Metrics are not stored: metricsOf derives them from the
 * raw times whenever a line or a summary is asked for. The summary is a detached snapshot, and
 * both summaryLine and anonymousReport work from it alone.
 */
import { clamp } from '#shared/base/clamp';

/**
 * How long the user waited for each spoken question and its answer, and what went wrong on the way.
 * Only bookkeeping: every time is handed in, and bad input is ignored.
 */

const LATENCY_METRICS = ['e2q', 'e2a', 'asrLag', 'partialLag'] as const;

/**
 * A path outside this list is logged as unknown, so a new rule has to be added here to show up by
 * name.
 */
const COMMIT_PATHS = ['early', 'sentence', 'speaker-change', 'fallback'];
/**
 * Longer times are cut to this limit, not discarded, so a very slow connection still shows.
 */
const MAX_CONNECT_MS = 120_000;
const MAX_CONNECT_ATTEMPTS = 100;

/** The last partial may well come before the speech ends, but not by more than this. */
const MAX_PARTIAL_LEAD_MS = 10_000;

type Metric = (typeof LATENCY_METRICS)[number];

/**
 * All times must come from one clock, in milliseconds, because only differences from t0 are used.
 * Without t0 the round has no metric at all.
 */
interface RoundTiming {
  /** The rule that committed the question. */
  path?: string | undefined;
  /** The end of the interviewer's speech, from which every metric counts. */
  t0?: number | undefined;
  /**
   * May lie before t0, which makes partialLag negative: 920 against 1000 gives -80.
   */
  tPartial?: number | undefined;
  tSentence?: number | undefined;
  tCommit?: number | undefined;
  tShown?: number | undefined;
  tRequest?: number | undefined;
  tFirstToken?: number | undefined;
  provider?: string | undefined;
  model?: string | undefined;
}

export interface ConnectTiming {
  /** Null when credentials were at hand. */
  credentialsMs: number | null;
  handshakeMs: number;
  attempts: number;
}

interface LatencyCounters {
  reconnect: number;
  failover: number;
  recovered: number;
  echoDropped: number;
  autoRegenerate: number;
  earlyRewritten: number;
}

/**
 * Both percentiles are null when count is 0, that is, when no round had a usable value.
 */
interface Spread {
  p50: number | null;
  p90: number | null;
  count: number;
}

interface LatencySummary extends Record<Metric, Spread> {
  /**
   * Belongs to the round with the lowest number, and is null if that round has no e2q, even when
   * later rounds do.
   */
  firstE2q: number | null;
  connect: ConnectTiming | null;
  counters: LatencyCounters;
  /**
   * Counts rounds by their path alone, including those without any metric.
   */
  earlyCommits: number;
  /**
   * Kept unrounded; only the log line cuts it to two decimals.
   */
  gapSeconds: number;
}

export type AnonymousLatencyReport = ReturnType<typeof anonymousReport>;

/** The nearest-rank percentile. */
export function percentile(values: readonly number[], p: number): number | null {
  // filter returns a new array, so sorting leaves the caller's order alone. The comparator is
  // needed because the default sort compares numbers as text.
  const sorted = values.filter(Number.isFinite).sort((a, b) => a - b);
  // Ranks start at 1, hence the - 1. For four values and p = 50 the rank is 2, the second
  // smallest; p = 0 is raised to rank 1. An empty list or a p that is not a number finds no
  // element and gives null.
  return sorted[wholeWithin(Math.ceil((p * sorted.length) / 100), 1, sorted.length) - 1] ?? null;
}

function wholeWithin(value: number, min: number, max: number): number {
  return clamp(Math.round(value), min, max);
}

function safeName(name: string | undefined): string {
  // The name passes whole or not at all. Neither spaces nor line breaks match, so a name cannot
  // break up the log line.
  return name !== undefined && /^[A-Za-z0-9._-]{1,64}$/.test(name) ? name : 'unknown';
}

function metricsOf(timing: RoundTiming): Record<Metric, number | undefined> {
  // Gives the rounded distance from t0, or undefined if either time is missing, the result is not
  // finite, or it lies below leastMs. By default that rules out times before t0.
  const since = (at: number | undefined, leastMs = 0) => {
    if (timing.t0 === undefined || at === undefined) return undefined;
    const ms = Math.round(at - timing.t0);
    return Number.isFinite(ms) && ms >= leastMs ? ms : undefined;
  };
  return {
    e2q: since(timing.tShown),
    e2a: since(timing.tFirstToken),
    asrLag: since(timing.tSentence),
    partialLag: since(timing.tPartial, -MAX_PARTIAL_LEAD_MS),
  };
}

const isAmount = (value: number) => Number.isFinite(value) && value >= 0;

/**
 * Records stay for as long as the recorder does, since summary goes over all of them. One recorder
 * therefore stands for one interview.
 */
export class LatencyRecorder {
  readonly #rounds = new Map<number, RoundTiming>();
  readonly #counters: LatencyCounters = {
    reconnect: 0,
    failover: 0,
    recovered: 0,
    echoDropped: 0,
    autoRegenerate: 0,
    earlyRewritten: 0,
  };
  #gapSeconds = 0;
  #connect: ConnectTiming | undefined;

  /** Only the first connection of an interview counts. */
  setConnect({ credentialsMs, handshakeMs, attempts }: ConnectTiming): void {
    // Invalid figures return before anything is stored, so they don't use up the single place.
    if (this.#connect || !Number.isFinite(handshakeMs) || !Number.isFinite(attempts)) return;
    // Credentials time that is not a number is stored as null, the same as not having asked, and
    // the rest is kept.
    const asked = credentialsMs !== null && Number.isFinite(credentialsMs);
    this.#connect = {
      credentialsMs: asked ? wholeWithin(credentialsMs, 0, MAX_CONNECT_MS) : null,
      handshakeMs: wholeWithin(handshakeMs, 0, MAX_CONNECT_MS),
      attempts: wholeWithin(attempts, 1, MAX_CONNECT_ATTEMPTS),
    };
  }

  /** Starts the round's record, in place of any that it had. */
  begin(round: number, timing: RoundTiming): void {
    // A copy, because mark writes into the record and must not change the caller's object.
    this.#rounds.set(round, { ...timing });
  }

  mark(round: number, field: 'tShown' | 'tRequest' | 'tFirstToken', atMs: number): void {
    const timing = this.#rounds.get(round);
    // A second mark of the same field overwrites the first. The time is not checked here;
    // metricsOf leaves out one that is unusable.
    if (timing) timing[field] = atMs;
  }

  count(name: keyof LatencyCounters, by = 1): void {
    // A negative or non-finite amount would spoil the total for good, so it is skipped.
    if (isAmount(by)) this.#counters[name] += by;
  }

  addGapSeconds(seconds: number): void {
    if (isAmount(seconds)) this.#gapSeconds += seconds;
  }

  /** The round's log line; empty when it has no record. */
  line(round: number): string {
    const timing = this.#rounds.get(round);
    if (!timing) return '';
    // Compares with undefined so that a measured 0 stays in the line.
    const measured = Object.entries(metricsOf(timing)).filter(([, ms]) => ms !== undefined);
    return [
      `[Latency] round=${Math.trunc(round) || 0}`,
      `path=${COMMIT_PATHS.find((path) => path === timing.path) ?? 'unknown'}`,
      ...measured.map(([name, ms]) => `${name}=${ms}`),
      `provider=${safeName(timing.provider)}/${safeName(timing.model)}`,
    ].join(' ');
  }

  summary(): LatencySummary {
    // A Map keeps the order of insertion, and rounds may begin out of order, so they are sorted by
    // number for firstE2q.
    const timings = [...this.#rounds].sort(([a], [b]) => a - b).map(([, timing]) => timing);
    const rounds = timings.map(metricsOf);
    const spread = (metric: Metric): Spread => {
      // The empty array makes flatMap skip rounds without this metric, while a 0 is kept.
      const values = rounds.flatMap((round) => round[metric] ?? []);
      return { p50: percentile(values, 50), p90: percentile(values, 90), count: values.length };
    };
    return {
      e2q: spread('e2q'),
      e2a: spread('e2a'),
      asrLag: spread('asrLag'),
      partialLag: spread('partialLag'),
      firstE2q: rounds[0]?.e2q ?? null,
      connect: this.#connect ? { ...this.#connect } : null,
      counters: { ...this.#counters },
      earlyCommits: timings.filter((timing) => timing.path === 'early').length,
      gapSeconds: this.#gapSeconds,
    };
  }
}

/** The figures as they may leave this computer: no interview, no text, nothing of the user. */
export function anonymousReport(
  summary: LatencySummary,
  meta: { appVersion: string; platform: string; provider: string; model: string },
) {
  const { e2q, e2a, asrLag, partialLag, connect } = summary;
  // Three numeric parts are required, with an optional suffix: 1.4.0 passes, 1.4 becomes unknown.
  const isVersion = /^\d+\.\d+\.\d+(?:[-+][A-Za-z0-9.-]{1,32})?$/.test(meta.appVersion);
  // Strings pass only through a pattern or a fixed choice. The counters are spread in, so a
  // counter added to LatencyCounters enters the report by itself.
  return {
    appVersion: isVersion ? meta.appVersion : 'unknown',
    platform: meta.platform === 'darwin' || meta.platform === 'win32' ? meta.platform : 'unknown',
    provider: safeName(meta.provider),
    model: safeName(meta.model),
    e2qP50: e2q.p50,
    e2qP90: e2q.p90,
    e2qCount: e2q.count,
    e2aP50: e2a.p50,
    e2aP90: e2a.p90,
    e2aCount: e2a.count,
    asrLagP50: asrLag.p50,
    asrLagP90: asrLag.p90,
    asrLagCount: asrLag.count,
    partialLagP50: partialLag.p50,
    partialLagP90: partialLag.p90,
    partialLagCount: partialLag.count,
    ...summary.counters,
    earlyCommits: summary.earlyCommits,
    gapSeconds: summary.gapSeconds,
    firstE2q: summary.firstE2q,
    connectCredentialsMs: connect?.credentialsMs ?? null,
    connectHandshakeMs: connect?.handshakeMs ?? null,
    connectAttempts: connect?.attempts ?? null,
  };
}

/** The whole interview in one log line. */
export function summaryLine(summary: LatencySummary): string {
  const { connect, counters } = summary;
  // Stays null without a connection and is then printed as a single dash. With one, only the
  // credentials part can be a dash, as in -/120000/1.
  const connected =
    connect && `${connect.credentialsMs ?? '-'}/${connect.handshakeMs}/${connect.attempts}`;
  return [
    '[Latency] summary',
    ...LATENCY_METRICS.map((metric) => {
      const { p50, p90, count } = summary[metric];
      return `${metric}=p50:${p50 ?? '-'}/p90:${p90 ?? '-'}/n:${count}`;
    }),
    `firstE2q=${summary.firstE2q ?? '-'}`,
    `connect=${connected ?? '-'}`,
    `early=${summary.earlyCommits}`,
    `earlyRewritten=${counters.earlyRewritten}`,
    `autoRegenerate=${counters.autoRegenerate}`,
    `reconnect=${counters.reconnect}`,
    `failover=${counters.failover}`,
    `recovered=${counters.recovered}`,
    `echoDropped=${counters.echoDropped}`,
    `gapSeconds=${Math.round(summary.gapSeconds * 100) / 100}`,
  ].join(' ');
}
