import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { MINUTE_MS } from '#shared/time/local-time';
import {
  byStart,
  endMs,
  isUpcoming,
  type Round,
  SCHEDULE_LIMITS,
  type ScheduleConflict,
  type ScheduleConflictPair,
  type ScheduleList,
  startMs,
  type TimeSpan,
} from './round';
import { roundName, shortJobName } from './round-names';
import { relativeDayWord } from './time-texts';

/** The booked rounds that leave no break before or after this one, which has no id until it is saved. */
export function findScheduleConflicts<Other extends TimeSpan & Pick<Round, 'id' | 'status'>>(
  tested: TimeSpan & { id: string | undefined },
  rounds: readonly Other[],
): Other[] {
  const bufferMs = SCHEDULE_LIMITS.conflictBufferMin * MINUTE_MS;
  return rounds.filter(
    (other) =>
      other.id !== tested.id &&
      other.status === 'SCHEDULED' &&
      startMs(other) < endMs(tested) + bufferMs &&
      endMs(other) > startMs(tested) - bufferMs,
  );
}

/** The rounds that the server names as overlapping one, as far as they are in the list. */
export function conflictsOf(id: string, { schedules, conflicts }: ScheduleList): Round[] {
  return conflicts.flatMap(({ aId, bId }) => {
    const otherId = (aId === id && bId) || (bId === id && aId);
    return schedules.find((round) => round.id === otherId) ?? [];
  });
}

export function conflictingIds(pairs: readonly ScheduleConflictPair[]): Set<string> {
  return new Set(pairs.flatMap(({ aId, bId }) => [aId, bId]));
}

/** "星河科技 · 二面" */
export function conflictName(other: ScheduleConflict): string {
  return joinPresent([shortJobName(other), roundName(other)]);
}

export function conflictText(others: readonly Round[]): string | null {
  const [first] = others;
  if (!first) return null;
  const name = conflictName({ ...first.job, ...first });
  const n = others.length;
  return t(n > 1 ? 'schedule.conflict.many' : 'schedule.conflict.one', { name, n });
}

/** The next day with overlaps that something can still be done about, and how many it has. */
export function conflictSummary(
  rounds: readonly Round[],
  pairs: readonly ScheduleConflictPair[],
  nowMs: number,
): { count: number; firstDay: string | null } {
  const upcoming = (id: string) => rounds.find((one) => one.id === id && isUpcoming(one, nowMs));
  const firsts = pairs.flatMap(({ aId, bId }) => (upcoming(bId) && upcoming(aId)) ?? []);
  const days = firsts.sort(byStart).map(({ startAt }) => relativeDayWord(startAt, nowMs));
  const [firstDay = null] = days;
  return { count: days.filter((day) => day === firstDay).length, firstDay };
}
