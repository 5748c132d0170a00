/*
 * Turns job records into what the board shows: the columns, a card's date line and tags, the
 * extras of an interview, and the column where a dragged card lands. groupByStatus filters and
 * sorts the whole list once and then deals it out by status, while the card functions each work
 * from a single job. Nothing here keeps state between calls, and the current time comes in as
 * nowMs, so a caller that wants "soon" to stay right has to call again with a later time.
 */
import { type TextKey, t } from '#shared/text/i18n';
import { DAY_MS, HOUR_MS, MINUTE_MS, monthDay } from '#shared/time/local-time';
import {
  BOARD_STATUSES,
  byLatestUpdate,
  hasDescription,
  type JobInterviewSummary,
  type JobStatus,
  type JobTarget,
  type MatchLevel,
} from './job-target';

/** From this width of the window on, the statuses stand side by side. */
export const BOARD_LIST_BREAKPOINT = 1100;

export const STATUS_LABELS: Readonly<Record<JobStatus, string>> = {
  WISHLIST: t('jobs.status.wish'),
  APPLIED: t('jobs.status.applied'),
  WRITTEN_TEST: t('jobs.status.test'),
  INTERVIEWING: t('jobs.status.interviewing'),
  OFFER: t('jobs.status.offer'),
  CLOSED: t('jobs.status.ended'),
};

export const STATUS_DOTS: Readonly<Record<JobStatus, string>> = {
  WISHLIST: 'var(--qv-subtle)',
  APPLIED: 'var(--qv-listen)',
  WRITTEN_TEST: 'var(--qv-accent, var(--qv-listen))',
  INTERVIEWING: 'var(--qv-gold)',
  OFFER: 'var(--qv-success)',
  CLOSED: 'var(--qv-subtle)',
};

/** What happened on the day that a job got its status. Wanting one is no event. */
const STATUS_SINCE: Readonly<Partial<Record<JobStatus, TextKey>>> = {
  APPLIED: 'jobs.action.applied',
  WRITTEN_TEST: 'jobs.action.test',
  INTERVIEWING: 'jobs.action.interview',
  OFFER: 'jobs.action.offer',
  CLOSED: 'jobs.action.end',
};

/**
 * Keyed by unknown so that any value can be looked up: a level outside these three, or null, finds
 * nothing instead of failing.
 */
const LEVEL_TEXT = new Map<unknown, TextKey>([
  ['HIGH', 'jobs.card.levelHigh'],
  ['MEDIUM', 'jobs.card.levelMid'],
  ['LOW', 'jobs.card.levelLow'],
]);

export interface BoardGroup {
  status: JobStatus;
  label: string;
  jobs: JobTarget[];
}

export type CardTag =
  | { kind: 'match'; level: MatchLevel; text: string }
  | { kind: 'tailored' | 'needs-jd' | 'unanalyzed'; text: string };

interface CardDateLine {
  text: string;
  /** The card stands out. */
  soon: boolean;
}

/** Empty for a status that this version doesn't know. */
export function jobStatusText(status: JobStatus | undefined): string {
  return (status && STATUS_LABELS[status]) ?? '';
}

/**
 * Company and position are joined by one space, so a query may run across both: "acme 前端" finds
 * 前端工程师 at Acme. A blank query trims to nothing and matches every job.
 */
export function matchesQuery({ company, position }: JobTarget, query: string): boolean {
  return `${company ?? ''} ${position}`.toLowerCase().includes(query.trim().toLowerCase());
}

/** All six columns, the empty ones too. */
export function groupByStatus(jobs: readonly JobTarget[], query = ''): BoardGroup[] {
  // filter returns a new array, so sort leaves the caller's read-only list in its order. The
  // columns filtered from it below keep that order.
  const found = jobs.filter((job) => matchesQuery(job, query)).sort(byLatestUpdate);
  return BOARD_STATUSES.map((status) => ({
    status,
    label: STATUS_LABELS[status],
    jobs: found.filter((job) => job.status === status),
  }));
}

/** An event that began within the last hour is probably still going on. */
function isEventSoon(at: string | null | undefined, nowMs: number, days = 7): boolean {
  // A missing or unreadable time parses to NaN, which fails both comparisons, so it is never soon.
  const aheadMs = Date.parse(at ?? '') - nowMs;
  return aheadMs >= -HOUR_MS && aheadMs <= days * DAY_MS;
}

export function cardDateLine(job: JobTarget, nowMs: number): CardDateLine | undefined {
  const { nextEventAt, deadline, status, statusChangedAt } = job;
  // An event comes before the deadline and the status, whatever the status is. A note of blanks
  // counts as none.
  if (nextEventAt) {
    const what = job.nextEventNote?.trim() || t('jobs.card.interview');
    return { text: `${monthDay(nextEventAt)} ${what}`, soon: isEventSoon(nextEventAt, nowMs) };
  }
  if (deadline && status === 'WISHLIST') {
    // slice(5) cuts the year: "2025-03-31" becomes "03-31". The deadline lasts to the end of its
    // day, and without a zone the time is read as local.
    return {
      text: t('jobs.card.deadline', { date: deadline.slice(5) }),
      soon: isEventSoon(`${deadline}T23:59:59`, nowMs),
    };
  }
  const since = STATUS_SINCE[status];
  if (!since || !statusChangedAt) return undefined;
  return { text: `${monthDay(statusChangedAt)} ${t(since)}`, soon: false };
}

export function matchLevelText(level: string | null | undefined): string | undefined {
  const text = LEVEL_TEXT.get(level);
  return text && t(text);
}

export function cardTags(job: JobTarget): CardTag[] {
  const { matchLevel, tailoredCount } = job;
  const tags: CardTag[] = [];
  const level = matchLevelText(matchLevel);
  // Testing the text as well keeps out a level that has no label.
  if (matchLevel && level) {
    tags.push({ kind: 'match', level: matchLevel, text: t('jobs.card.match', { level }) });
  }
  if (tailoredCount > 0) tags.push({ kind: 'tailored', text: t('jobs.card.tailored') });
  if (!hasDescription(job)) tags.push({ kind: 'needs-jd', text: t('jobs.card.needJd') });
  // This tag stands alone, for a job with a description but neither a level nor a tailored
  // version.
  return tags.length > 0 ? tags : [{ kind: 'unanalyzed', text: t('jobs.card.notAnalyzed') }];
}

/** Where a card lands; nothing when the move changes nothing. */
export function dropTarget(from: JobStatus, to: unknown): JobStatus | undefined {
  // Searching the known statuses turns an unchecked value into a JobStatus, or undefined for a
  // foreign one.
  return BOARD_STATUSES.find((status) => status === to && status !== from);
}

export function interviewExtras(interview: JobInterviewSummary): string[] {
  const { mode, startedAt, endedAt, reportId } = interview;
  // Without an end, or outside LIVE mode, the length is 0 and no minutes are shown. So are 29
  // seconds, which round to 0; 90 seconds round to 2 minutes.
  const lastedMs = mode === 'LIVE' && endedAt ? Date.parse(endedAt) - Date.parse(startedAt) : 0;
  const minutes = Math.round(lastedMs / MINUTE_MS);
  return [
    ...(minutes > 0 ? [t('jobs.card.minutes', { n: minutes })] : []),
    ...(reportId ? [t('jobs.card.reviewed')] : []),
  ];
}
