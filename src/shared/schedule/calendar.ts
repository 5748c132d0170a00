/*
 * Turns rounds into what a week or month calendar draws: days, blocks with position and size,
 * labels and counts. For a week, the hours of the grid are settled first, since the top of each
 * block is measured from them; then each day's rounds are sorted and spread over lanes. Called-off
 * rounds are left out of the layout and the month's counts, but the labels don't check for them.
 */
import { t } from '#shared/text/i18n';
import { addDays, sameDay, startOfMonth, startOfWeek } from '#shared/time/local-time';
import { byStart, endMs, isCalledOff, needsResult, type Round, startMs } from './round';
import { roundName, shortJobName } from './round-names';
import { roundState } from './round-state';
import { startTime } from './time-texts';

/** The hours that the grid always shows. */
const WORKING_HOURS = { start: 9, end: 20 };
const SHORTEST_BLOCK_MIN = 20;

export interface HourGrid {
  startHour: number;
  endHour: number;
  days: { dayMs: number; blocks: HourBlock[] }[];
}

/** Rounds that overlap stand in lanes beside each other. */
interface Lane {
  lane: number;
  lanes: number;
}

export interface HourBlock extends Lane {
  round: Round;
  /** Both in minutes, the first from the top of the grid. */
  top: number;
  height: number;
}

/** The seven days from a Monday on. */
export function weekDays(mondayMs: number): number[] {
  return Array.from({ length: 7 }, (_, day) => addDays(mondayMs, day));
}

/**
 * A week from 30 March to 5 April takes the text for two months, with month 3, endMonth 4, start
 * 30 and end 5.
 */
export function weekTitle(mondayMs: number): string {
  const [first, last] = [new Date(mondayMs), new Date(addDays(mondayMs, 6))];
  const [month, endMonth] = [first.getMonth() + 1, last.getMonth() + 1];
  const range = month === endMonth ? 'sameMonth' : 'crossMonth';
  const days = { start: first.getDate(), end: last.getDate() };
  return t(`schedule.weekRange.${range}`, { month, endMonth, ...days });
}

export function roundsOn(dayMs: number, rounds: readonly Round[]): Round[] {
  return rounds.filter((round) => sameDay(round.startAt, dayMs)).sort(byStart);
}

/** Lays out the rounds of a day or a week, in hours that reach as far as they do. */
export function weekLayout(rounds: readonly Round[], daysMs: readonly number[]): HourGrid {
  const held = rounds.filter((round) => !isCalledOff(round));
  // Limited to the days on show, so a round elsewhere in the list can't stretch the hours.
  const shown = daysMs.flatMap((dayMs) => roundsOn(dayMs, held));
  const firstHours = shown.map((round) => new Date(round.startAt).getHours());
  // With no rounds the spread adds nothing, and the grid keeps its working hours, 9 to 20.
  const startHour = Math.min(WORKING_HOURS.start, ...firstHours);
  const endHour = Math.max(WORKING_HOURS.end, ...shown.map(lastHourOf));

  const days = daysMs.map((dayMs) => ({
    dayMs,
    blocks: inLanes(roundsOn(dayMs, shown)).map((placed) => {
      const top = minutesFrom(startHour, startMs(placed.round));
      const room = (endHour - startHour) * 60 - top;
      // What runs past midnight is cut at the grid's end: in a grid from 9 to 24, 120 minutes from
      // 22:30 have top 810 and room 90, so the height is 90. The minimum is applied last, so a
      // round of 15 minutes gets 20.
      const height = Math.max(SHORTEST_BLOCK_MIN, Math.min(placed.round.durationMin, room));
      return { ...placed, top, height };
    }),
  }));
  return { startHour, endHour, days };
}

/**
 * Reads the local clock instead of subtracting timestamps, so a block stands at the hour it names
 * even on a day when the clocks change. Seconds are dropped.
 */
export function minutesFrom(hour: number, atMs: number): number {
  const time = new Date(atMs);
  return (time.getHours() - hour) * 60 + time.getMinutes();
}

/** The second line of a block. */
export function calendarBlockLabel(item: Round, nowMs: number): string {
  const round = roundName(item);
  // The order matters: a result outranks the status, and both outrank the clock. A round that is
  // done and passed reads as passed.
  if (item.result === 'PASSED') return t('schedule.calendar.passed', { round });
  if (item.result === 'FAILED') return t('schedule.calendar.failed', { round });
  if (item.status === 'DONE') return t('schedule.calendar.done', { round });
  if (needsResult(item, nowMs)) return t('schedule.calendar.pendingResult', { round });
  return `${round} ${startTime(item)}`;
}

/** The four to six weeks that touch a month. */
export function monthGrid(anchorMs: number): number[][] {
  const weeks: number[][] = [];
  const firstMonday = startOfWeek(startOfMonth(anchorMs));
  // The bound is the start of the next month and is excluded, so a month that ends on a Sunday
  // gets no extra week. The outer weeks may hold days of the neighbouring months.
  for (let monday = firstMonday; monday < startOfMonth(anchorMs, 1); monday = addDays(monday, 7)) {
    weeks.push(weekDays(monday));
  }
  return weeks;
}

/**
 * A round belongs to the month in which it starts. The total also has rounds that are not done
 * yet, so the other three need not add up to it.
 */
export function monthStats(rounds: readonly Round[], anchorMs: number) {
  const held = rounds.filter(
    (round) => !isCalledOff(round) && startOfMonth(round.startAt) === startOfMonth(anchorMs),
  );
  return {
    total: held.length,
    passed: held.filter(({ result }) => result === 'PASSED').length,
    failed: held.filter(({ result }) => result === 'FAILED').length,
    pending: held.filter(({ status, result }) => status === 'DONE' && result === 'PENDING').length,
  };
}

export function monthChip(round: Round, nowMs: number): string {
  const name = `${shortJobName(round.job)} ${roundName(round)}`;
  switch (roundState(round, nowMs)) {
    case 'passed':
      return `✓ ${name}`;
    case 'failed':
      return `✗ ${name}`;
    case 'awaiting':
      return t('schedule.chip.pending', { name });
    default:
      return `${startTime(round)} ${name}`;
  }
}

function lastHourOf(round: Round): number {
  const endsAtMs = endMs(round);
  // An end at 20:10 gives 21, so that the last hour is shown whole. One at midnight or later falls
  // on another day and gives 24.
  return sameDay(round.startAt, endsAtMs) ? Math.ceil(minutesFrom(0, endsAtMs) / 60) : 24;
}

/** Each round takes the first lane that is free. A pause with none running begins a new set of lanes. */
function inLanes(rounds: readonly Round[]): (Lane & { round: Round })[] {
  // Holds the end of the latest round in each lane. The rounds must come sorted by start, which
  // roundsOn sees to.
  let laneEnds: number[] = [];
  return rounds
    .map((round) => {
      const isFree = (laneEndMs: number): boolean => laneEndMs <= startMs(round);
      // This has to be a new array, not the old one emptied: rounds already placed still point to
      // theirs for the count of lanes.
      if (laneEnds.every(isFree)) laneEnds = [];
      const free = laneEnds.findIndex(isFree);
      const lane = free < 0 ? laneEnds.length : free;
      laneEnds[lane] = endMs(round);
      // The array is shared and goes on growing, so its length is read in a second pass. Rounds at
      // 10:00–11:00, 10:30–11:30 and 11:00–12:00 take lanes 0, 1 and 0, each with 2 lanes in the
      // end; one at 12:00 starts afresh.
      return { round, lane, cluster: laneEnds };
    })
    .map(({ cluster, ...placed }) => ({ ...placed, lanes: cluster.length }));
}
