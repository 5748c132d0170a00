/*
 * Picks the rounds still ahead from a list and sorts them by start. The public functions share one
 * filter and differ in the upper bound they hand it, which is itself excluded. Filtering makes a
 * new array, so sorting leaves the caller's list as it was.
 */
import { addDays, DAY_MS, startOfDay, startOfWeek } from '#shared/time/local-time';
import { byStart, isUpcoming, type Round, startMs } from './round';

const AGENDA_DAYS = 7;

interface Agenda<Item> {
  /** It is in one of the lists, too, if it is that near. */
  next: Item | null;
  today: Item[];
  /** In the seven days after today. */
  upcoming: Item[];
}

export function nextSchedule<Item extends Round>(
  rounds: readonly Item[],
  nowMs: number,
): Item | null {
  return upcomingBefore(Infinity, rounds, nowMs)[0] ?? null;
}

export function agenda<Item extends Round>(rounds: readonly Item[], nowMs: number): Agenda<Item> {
  const tomorrowMs = startOfDay(addDays(nowMs, 1));
  // On a Monday this ends at the midnight that closes the following Monday: seven whole days after
  // today.
  const ahead = upcomingBefore(addDays(tomorrowMs, AGENDA_DAYS), rounds, nowMs);
  return {
    next: nextSchedule(rounds, nowMs),
    today: ahead.filter((round) => startMs(round) < tomorrowMs),
    upcoming: ahead.filter((round) => startMs(round) >= tomorrowMs),
  };
}

/** Until Sunday night. */
export function weekUpcomingCount(rounds: readonly Round[], nowMs: number): number {
  return upcomingBefore(addDays(startOfWeek(nowMs), 7), rounds, nowMs).length;
}

/**
 * Counts from the present moment, not from midnight: on Monday at 10:00 it stops at 10:00 next
 * Monday, earlier than the agenda does.
 */
export function next7DaysUpcomingCount(rounds: readonly Round[], nowMs: number): number {
  return upcomingBefore(nowMs + 7 * DAY_MS, rounds, nowMs).length;
}

function upcomingBefore<Item extends Round>(
  untilMs: number,
  rounds: readonly Item[],
  nowMs: number,
): Item[] {
  return rounds
    .filter((round) => isUpcoming(round, nowMs) && startMs(round) < untilMs)
    .sort(byStart);
}
