/*
 * Turns starts, spans and reminder offsets into the short texts that people read. Distances in
 * days go by calendar dates, not by spans of 24 hours, while minutes are rounded up. The callers
 * pass `nowMs`, so texts made with the same value agree with each other. Times are those of the
 * local clock; only `dateLabel` takes another zone.
 */
import { type TextKey, t } from '#shared/text/i18n';
import {
  calendarDaysBetween,
  clockText,
  MINUTE_MS,
  type Moment,
  monthDay,
} from '#shared/time/local-time';
import { localTimeZone, readableZone, zonedParts } from '#shared/time/zones';
import { endMs, type Round, type ScheduleInterviewLink, startMs, type TimeSpan } from './round';

/** The reminders on offer, in minutes before the start. */
export const OFFSET_CHOICES: readonly number[] = [10_080, 2880, 1440, 240, 120, 60, 30, 15, 5];

const DAY_MIN = 1440;

/** Further ahead, people want the time on the clock and no sum to work out. */
const COUNTED_MIN = 6 * 60;
/**
 * Up to here the dial counts hours: 47 and a half hours ahead shows 47, not 2 days.
 */
const DIAL_IN_HOURS_MIN = 2 * DAY_MIN;

/**
 * In the order of `Date.getDay()`, which starts at Sunday with 0.
 */
const WEEKDAYS = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'] as const;
/**
 * The position is the number of calendar days from now, so the order matters.
 */
const NEAR_DAYS = ['today', 'tomorrow', 'dayAfter'] as const;

const TZ_NAMES = new Map<string, TextKey>([
  ['Asia/Shanghai', 'schedule.tz.shanghai'],
  ['Asia/Hong_Kong', 'schedule.tz.hongKong'],
  ['Asia/Taipei', 'schedule.tz.taipei'],
  ['Asia/Tokyo', 'schedule.tz.tokyo'],
  ['Asia/Singapore', 'schedule.tz.singapore'],
  ['Europe/London', 'schedule.tz.london'],
  ['America/New_York', 'schedule.tz.newYork'],
  ['America/Los_Angeles', 'schedule.tz.losAngeles'],
  ['UTC', 'schedule.tz.utc'],
]);

type Start = Pick<Round, 'startAt' | 'allDay'>;

export function weekdayName(at: Moment): string {
  return weekdayText(new Date(at).getDay());
}

/** "10 月 21 日 周三" */
export function dateLabel(at: Moment, zone = localTimeZone()): string {
  const { month, day, weekday } = zonedParts(new Date(at).getTime(), zone);
  return t('schedule.dateLabel', { month, day, weekday: weekdayText(weekday) });
}

/** "10-21 周三" */
export function dayAndWeekday(at: Moment): string {
  return `${monthDay(at)} ${weekdayName(at)}`;
}

/** "10-21 周三 14:00" */
export function shortDateTime(at: Moment): string {
  return `${dayAndWeekday(at)} ${clockText(at)}`;
}

export function startTime({ startAt, allDay }: Start): string {
  return allDay ? t('schedule.day.allDay') : clockText(startAt);
}

export function timeRange(round: Start & TimeSpan): string {
  if (round.allDay) return startTime(round);
  return `${clockText(round.startAt)} – ${clockText(endMs(round))}`;
}

/** "今天", "明天" or "后天"; nothing for a day that is past, or further away than `reachDays`. */
export function nearDayWord(at: Moment, nowMs: number, reachDays = 1): string | undefined {
  const days = calendarDaysBetween(nowMs, at);
  // A past day has a negative index, which finds nothing in the array, so it needs no check of its
  // own.
  const word = days <= reachDays ? NEAR_DAYS[days] : undefined;
  return word && t(`schedule.day.${word}`);
}

export function relativeDayWord(at: Moment, nowMs: number): string {
  const days = calendarDaysBetween(nowMs, at);
  // Three to six days ahead the weekday is enough. From seven on it would repeat the name of a
  // nearer day, so the date is used, as it is for past days.
  return nearDayWord(at, nowMs, 2) ?? (days > 0 && days < 7 ? weekdayName(at) : monthDay(at));
}

/** "明天 14:00", "10-21 14:00" */
export function dayAndTime(round: Start, nowMs: number): string {
  // With the usual reach of one day, the day after tomorrow is given by its date.
  return `${nearDayWord(round.startAt, nowMs) ?? monthDay(round.startAt)} ${startTime(round)}`;
}

/** A minute that has begun still counts. */
export function minutesUntil(round: Start, nowMs: number): number {
  return Math.ceil((startMs(round) - nowMs) / MINUTE_MS);
}

export function countdownText(round: Start & TimeSpan, nowMs: number): string {
  // Must come before the count of minutes, which is zero or less both during a round and after it.
  if (nowMs >= endMs(round)) return t('schedule.relative.ended');
  const minutes = minutesUntil(round, nowMs);
  if (minutes <= 0) return t('schedule.relative.ongoing');
  if (minutes < 60) return t('schedule.relative.minutes', { n: minutes });
  // 359 minutes read as 5 hours 59 minutes; 360 go on to the day and the clock time.
  if (minutes < COUNTED_MIN) {
    const [n, m] = [Math.floor(minutes / 60), minutes % 60];
    return t(m > 0 ? 'schedule.relative.hoursMinutes' : 'schedule.relative.hours', { n, m });
  }
  const days = calendarDaysBetween(nowMs, round.startAt);
  return days <= 1 ? dayAndTime(round, nowMs) : t('schedule.relative.days', { n: days });
}

/** The countdown as one big figure and its unit. */
export function countdownDial(round: Start, nowMs: number): { value: string; unit: string } {
  // `Start` has no duration, so the dial can't tell a round that is over from one that is going
  // on: both read as ongoing.
  const dial = (value: number, unit: TextKey) => ({ value: String(value), unit: t(unit) });
  const minutes = minutesUntil(round, nowMs);
  if (minutes <= 0) return { value: t('schedule.relative.ongoing'), unit: '' };
  if (minutes < 60) return dial(minutes, 'schedule.relative.minutesUnit');
  return minutes < DIAL_IN_HOURS_MIN
    ? dial(Math.floor(minutes / 60), 'schedule.relative.hoursUnit')
    : dial(calendarDaysBetween(nowMs, round.startAt), 'schedule.relative.daysUnit');
}

/** " · 用时 52 分钟", to go behind a line about an interview; empty while it runs. */
export function lastedText({ startedAt, endedAt }: ScheduleInterviewLink): string {
  // Without an end the start is taken from itself, which gives 0 and so no text. Less than half a
  // minute also rounds to 0.
  const n = Math.round((Date.parse(endedAt ?? startedAt) - Date.parse(startedAt)) / MINUTE_MS);
  return n > 0 ? t('schedule.result.duration', { n }) : '';
}

export function offsetLabel(minutes: number): string {
  const [h, m] = [Math.floor(minutes / 60), minutes % 60];
  // Zero has to be caught first, since it divides evenly by a day and would read as 0 days.
  if (minutes === 0) return t('schedule.offsetLabel.atStart');
  if (minutes % DAY_MIN === 0) return t('schedule.offsetLabel.days', { n: minutes / DAY_MIN });
  // Hours aren't carried over into days: 1500 minutes are 25 hours, and 90 are 1 hour 30 minutes.
  if (m === 0) return t('schedule.offsetLabel.hours', { n: h });
  return h > 0
    ? t('schedule.offsetLabel.hoursMinutes', { h, m })
    : t('schedule.offsetLabel.minutes', { n: m });
}

/** "1 天 / 15 分钟" */
export function offsetList(offsets: readonly number[]): string {
  return offsets.map(offsetLabel).join(' / ');
}

export function offsetsText(offsets: readonly number[]): string {
  // In a round, an empty `reminderOffsets` stands for the defaults. Put those in before calling,
  // or the text says that there is no reminder.
  if (offsets.length === 0) return t('schedule.noReminder');
  return t('schedule.offsetsText', { offsets: offsetList(offsets) });
}

function weekdayText(weekday: number): string {
  const name = WEEKDAYS[weekday];
  // An unreadable date has NaN for its weekday, which finds no name and gives an empty text.
  return name ? t(`schedule.weekday.${name}`) : '';
}

export function timeZoneName(zone: string): string {
  const name = TZ_NAMES.get(zone);
  return name ? t(name) : readableZone(zone);
}
