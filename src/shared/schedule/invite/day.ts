import { DAY_MS } from '#shared/time/local-time';
import type { CalendarDate } from '#shared/time/zones';
import { chineseNumeralValue } from './numerals';

/** A date without a year that lies further back than this means next year: January, read in December. */
const RECENT_PAST_DAYS = 60;

const FULL_DATE = /(20\d\d)\s*[-/.年]\s*(\d{1,2})\s*[-/.月]\s*(\d{1,2})(?:\s*[日号])?/;
const MONTH_AND_DAY =
  /(?<!\d)(\d{1,2}|[一二三四五六七八九十]{1,3})\s*月\s*(\d{1,2}|[一二三四五六七八九十]{1,3})\s*[日号]/;
const RELATIVE_DAY =
  /(今天|今日|今晚|明天|明日|大后天|后天)|(下下|下|本|这)?(?:周|星期|礼拜)\s*([一二三四五六日天七])/;

const DAYS_AHEAD: Readonly<Record<string, number>> = { 明天: 1, 明日: 1, 后天: 2, 大后天: 3 };
const WEEKS_AHEAD: Readonly<Record<string, number>> = { 本: 0, 这: 0, 下: 1, 下下: 2 };

interface Today extends CalendarDate {
  weekday: number;
}

/** A day that a text names, and where its words end. */
export interface NamedDay {
  date: CalendarDate;
  words: string;
  end: number;
}

/** The date may be one that no calendar has. */
export function parseInviteDate(text: string, today: Today): NamedDay | undefined {
  const full = FULL_DATE.exec(text);
  if (full) {
    return named(full, { year: Number(full[1]), month: Number(full[2]), day: Number(full[3]) });
  }
  const short = MONTH_AND_DAY.exec(text);
  const [month, day] = short?.slice(1).map(chineseNumeralValue) ?? [];
  if (!short || !month || !day) return undefined;
  const daysAgo = (utcMs(today) - utcMs({ year: today.year, month, day })) / DAY_MS;
  return named(short, { year: today.year + (daysAgo > RECENT_PAST_DAYS ? 1 : 0), month, day });
}

export function parseRelativeDay(text: string, today: Today): NamedDay | undefined {
  const match = RELATIVE_DAY.exec(text);
  if (!match) return undefined;
  const [, word, week = '', weekday = ''] = match;
  if (word) return named(match, addCalendarDays(today, DAYS_AHEAD[word] ?? 0));
  // Counted from Monday, so that Sunday belongs to the week that it ends.
  const inThisWeek = (chineseNumeralValue(weekday) ?? 7) - (today.weekday || 7);
  const weeks = WEEKS_AHEAD[week] ?? (inThisWeek < 0 ? 1 : 0);
  return named(match, addCalendarDays(today, inThisWeek + 7 * weeks));
}

export function isRealDate(date: CalendarDate): boolean {
  const { month, day } = addCalendarDays(date, 0);
  return month === date.month && day === date.day;
}

function addCalendarDays(from: CalendarDate, days: number): CalendarDate {
  const date = new Date(utcMs(from) + days * DAY_MS);
  return { year: date.getUTCFullYear(), month: date.getUTCMonth() + 1, day: date.getUTCDate() };
}

function utcMs({ year, month, day }: CalendarDate): number {
  return Date.UTC(year, month - 1, day);
}

function named({ 0: words, index }: RegExpExecArray, date: CalendarDate): NamedDay {
  return { date, words, end: index + words.length };
}
