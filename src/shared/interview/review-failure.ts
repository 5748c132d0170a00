import { type FailureKind, isApiFailure } from '#shared/api/failure';
import { isRecord } from '#shared/base/is-record';
import type { Clock } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';

export const REVIEW_TOO_FAST_COOLDOWN_MS = 60_000;
const REVIEW_POLL_INTERVAL_MS = 15_000;
const REVIEW_POLL_MAX_MS = 180_000;

/** We gave up waiting; the server goes on making the review. */
const TIMEOUT_CODES: readonly unknown[] = ['timeout', 'idle'] satisfies FailureKind[];
const STILL_CODES: readonly unknown[] = ['EVALUATION_IN_PROGRESS'];
const AGAIN_CODES: readonly unknown[] = [
  'EVALUATION_DISPATCH_EXPIRED',
  'DISPATCH_EXPIRED',
  'EVALUATION_LEASE_LOST',
  'LEASE_LOST',
  'REPORT_REVISION_CHANGED',
];

interface ReviewFailureInput {
  /** Null when no reply came; -1 when it was no request that failed. */
  status: number | null;
  code?: FailureKind | null;
  serverCode?: string | null;
  online: boolean;
}

export type ReviewFailureReason = 'network' | 'still' | 'again' | 'too-fast' | 'auth' | 'failed';

export interface ShownReviewFailure {
  reason: ReviewFailureReason;
  /** The server isn't making the review, or waiting for it has been given up. */
  pollDone: boolean;
}

export function reviewFailureInputFrom(error: unknown, online: boolean): ReviewFailureInput {
  if (!isApiFailure(error)) return { status: -1, online };
  const message = isRecord(error.body) ? error.body.message : undefined;
  const isCode = typeof message === 'string' && /^[A-Z][A-Z0-9_]+$/.test(message);
  const serverCode = error.errorCode ?? (isCode ? message : null);
  return { status: error.status ?? null, code: error.kind, serverCode, online };
}

export function reviewFailureReasonFor(input: ReviewFailureInput): ReviewFailureReason {
  const { status, code, serverCode, online } = input;
  if (!online) return 'network';
  if (status === null) return TIMEOUT_CODES.includes(code) ? 'still' : 'network';
  if (status === 401) return 'auth';
  if (status === 429) return 'too-fast';
  if (STILL_CODES.includes(serverCode)) return 'still';
  return AGAIN_CODES.includes(serverCode) || status >= 500 ? 'again' : 'failed';
}

export function reviewFailureAction(reason: ReviewFailureReason): 'relogin' | 'wait' | 'retry' {
  if (reason === 'auth') return 'relogin';
  return reason === 'still' ? 'wait' : 'retry';
}

/** What to show once "too fast" is over, by what was shown before the retry: always with a button. */
export function afterTooFast(before?: ShownReviewFailure | null): ShownReviewFailure {
  if (!before || before.reason === 'too-fast') return { reason: 'again', pollDone: false };
  return { reason: before.reason, pollDone: before.reason === 'still' };
}

interface ReviewPoll<Report> {
  /** Gives the review once it is there. */
  hasReport(): Promise<Report | undefined>;
  onReport(report: Report): void;
  onGiveUp(): void;
  clock: Clock;
}

/** Looks for a review that is still being made, until the returned stop is called. */
export function startReviewPoll<Report>(poll: ReviewPoll<Report>): () => void {
  const { hasReport, onReport, onGiveUp, clock } = poll;
  const timer = new Timer(clock);
  let stopped = false;

  const lookAfter = (elapsedMs: number): void =>
    timer.set(REVIEW_POLL_INTERVAL_MS, async () => {
      const report = await hasReport().catch(() => undefined);
      if (stopped) return;
      if (report) onReport(report);
      else if (elapsedMs >= REVIEW_POLL_MAX_MS) onGiveUp();
      else lookAfter(elapsedMs + REVIEW_POLL_INTERVAL_MS);
    });
  lookAfter(REVIEW_POLL_INTERVAL_MS);

  return () => {
    stopped = true;
    timer.clear();
  };
}
