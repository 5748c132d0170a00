/*
 * Arranges rounds by company and, within each, by job, and counts how far a season's applications
 * have come. One helper does both groupings; the nearest coming round then decides the order of
 * companies and of jobs. The subtitle is written from a finished group. The season counts go their
 * own way, from the jobs, looking up rounds by job id.
 */
import type { JobTarget } from '#shared/jobs/job-target';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { nextSchedule } from './agenda';
import { companyKey } from './company-key';
import { byTurn, type Round, type RoundJob, startMs } from './round';
import { roundName } from './round-names';
import { dayAndWeekday, nearDayWord, startTime } from './time-texts';

/** Sorts behind every real start. */
const NEVER_MS = Number.MAX_SAFE_INTEGER;

export interface CompanyGroup {
  key: string;
  /** The shortest of the ways in which the jobs write it. */
  name: string;
  /**
   * Each spelling once, in the order in which the rounds bring them.
   */
  names: string[];
  jobs: { job: RoundJob; rounds: Round[] }[];
  next: Round | null;
}

export interface SeasonProgress {
  applied: number;
  interviewing: number;
  laterRounds: number;
  offers: number;
}

/**
 * A list that has a first item by its type, so the job can be read from ofJob[0] without a check.
 */
type Some<Item> = [Item, ...Item[]];

/** Whom one meets next comes first; then the others, the most recent first. */
export function groupByCompany(all: readonly Round[], nowMs: number): CompanyGroup[] {
  const nextMs = (rounds: readonly Round[]): number => {
    const next = nextSchedule(rounds, nowMs);
    return next ? startMs(next) : NEVER_MS;
  };
  // Breaks ties among companies with nothing ahead. One that has a coming round gives 0, so its
  // past doesn't count.
  const latestMs = (rounds: readonly Round[]): number =>
    nextMs(rounds) === NEVER_MS ? Math.max(...rounds.map(startMs)) : 0;

  // Without a company key each job forms a group of its own; otherwise all the nameless ones would
  // be lumped together as one company.
  return groupBy(all, ({ job }) => companyKey(job.company) || `job:${job.id}`)
    .sort(([, a], [, b]) => nextMs(a) - nextMs(b) || latestMs(b) - latestMs(a))
    .map(([key, rounds]) => {
      const written = rounds.map(({ job }) => job.company?.trim() || t('schedule.noCompany'));
      const names = [...new Set(written)];
      const jobs = groupBy(rounds, ({ job }) => job.id)
        .map(([, ofJob]) => ({ job: ofJob[0].job, rounds: ofJob.sort(byTurn) }))
        .sort(
          (a, b) =>
            nextMs(a.rounds) - nextMs(b.rounds) || a.job.position.localeCompare(b.job.position),
        );
      // Of two equally short names the earlier stays, since only a strictly shorter one replaces
      // it.
      const name = names.reduce((kept, other) => (other.length < kept.length ? other : kept));
      return { key, name, names, jobs, next: nextSchedule(rounds, nowMs) };
    });
}

export function companySubtitle({ jobs, next }: CompanyGroup, nowMs: number): string {
  // A day with no near word of its own is written as date and weekday.
  const ahead = next
    ? t('schedule.group.next', {
        when: nearDayWord(next.startAt, nowMs) ?? dayAndWeekday(next.startAt),
        time: startTime(next),
        round: roundName(next),
      })
    : t('schedule.group.none');
  return joinPresent([t('schedule.group.jobs', { n: jobs.length }), ahead]);
}

/**
 * The counts overlap: an applied job with a second round is in the first three at once. A recorded
 * round makes a job count as interviewing whatever its status, so one that now has an offer stays
 * in that figure.
 */
export function seasonProgress(
  jobs: readonly Pick<JobTarget, 'id' | 'status'>[],
  rounds: readonly Round[],
): SeasonProgress {
  const hasRound = (jobId: string, fromNo: number): boolean =>
    rounds.some(({ jobTargetId, roundNo }) => jobTargetId === jobId && roundNo >= fromNo);
  return {
    applied: jobs.filter(({ status }) => status !== 'WISHLIST').length,
    interviewing: jobs.filter(({ id, status }) => status === 'INTERVIEWING' || hasRound(id, 1))
      .length,
    laterRounds: jobs.filter(({ id }) => hasRound(id, 2)).length,
    offers: jobs.filter(({ status }) => status === 'OFFER').length,
  };
}

function groupBy(
  rounds: readonly Round[],
  keyOf: (round: Round) => string,
): [key: string, rounds: Some<Round>][] {
  const groups = new Map<string, Some<Round>>();
  for (const round of rounds) {
    const key = keyOf(round);
    const group = groups.get(key);
    // A group is created together with its first round, so none is ever empty. The Map keeps the
    // order of first appearance, which is what remains where the later sorts find a tie.
    if (group) group.push(round);
    else groups.set(key, [round]);
  }
  return [...groups];
}
