import { DAY_MS } from '#shared/time/local-time';

/** A date without a year that lies further back than this means next year: January, read in December. */
export const RECENT_PAST_DAYS = 60;

const DAYS_AHEAD: Readonly<Record<string, number>> = {
  前天: -2,
  昨天: -1,
  今天: 0,
  明天: 1,
  后天: 2,
  大后天: 3,
};
const WEEKS_AHEAD: Readonly<Record<string, number>> = { 上: -1, 本: 0, 这: 0, 下: 1, 下下: 2 };
const WEEKDAYS = '一二三四五六日';

const DATE = String.raw`(?:(?:\b20\d\d年)?\b\d{1,2}[月|]|下月)?\b\d{1,2}日`;
const DAY = `${DATE}|大?后天|前天|[昨今明]天|(?:下下|[下上本这每]|next)?周[${WEEKDAYS}]`;
/** "10月22日（周四）" names one day twice, "周三或周四" two. */
const BETWEEN = String.raw`(?:[ \t,()/、至到或者和及与-]|[上下]午[或和、]|\b(?:or|and|to|the)\b)*`;

/** Days that stand together, in the one spelling. */
export const DAYS = new RegExp(`(?:${DAY})(?:${BETWEEN}(?:${DAY}))* ?\\)?`, 'g');

/** In "11|12日" either may be the month. */
const EITHER_ORDER = /(\d+)\|(\d+)日/g;

/**
 * The UTC midnight of the date that such days mean, counted from the day on which they were written.
 * Nothing where they are several, or contradict each other.
 */
export function dayMs(days: string, writtenMs: number): number | undefined {
  if (days.includes('|')) {
    const [next, other = next] = ['$1月$2日', '$2月$1日']
      .map((order) => dayMs(days.replace(EITHER_ORDER, order), writtenMs))
      .filter((ms) => ms !== undefined)
      .sort((a, b) => Number(a < writtenMs) - Number(b < writtenMs) || a - b);
    // A weekday beside them tells which. It seldom fits both, and then the next is meant.
    const isTold = /[周天]/.test(days) || Number(other) < writtenMs - RECENT_PAST_DAYS * DAY_MS;
    return next === other || isTold ? next : undefined;
  }
  const all = (days.match(new RegExp(DAY, 'g')) ?? []).map((day) => ({
    day,
    ms: oneDayMs(day, writtenMs),
  }));
  const surest = all.find(({ day }) => /\d/.test(day)) ?? all[0];
  const isOne = all.every(({ day, ms }) => {
    if (ms === undefined || surest?.ms === undefined) return false;
    if (day.includes('周') && !surest.day.includes('周'))
      return (ms - surest.ms) % (7 * DAY_MS) === 0;
    // A letter may be older than it seems, so that its "明天" has come.
    return day.includes('天') ? surest.ms <= ms : surest.ms === ms;
  });
  return isOne ? surest?.ms : undefined;
}

function oneDayMs(day: string, writtenMs: number): number | undefined {
  const ahead = DAYS_AHEAD[day];
  if (ahead !== undefined) return writtenMs + ahead * DAY_MS;
  const [week, weekday] = day.split('周');
  return weekday ? weekdayMs(weekday, week, writtenMs) : dateMs(day, writtenMs);
}

/** Without a week it is the next such day, which may be today. "next周二" never is. */
function weekdayMs(weekday: string, week: string | undefined, fromMs: number): number | undefined {
  // Counted from Monday, so that Sunday belongs to the week that it ends.
  const today = new Date(fromMs).getUTCDay() || 7;
  const daysAhead = WEEKDAYS.indexOf(weekday) + 1 - today;
  const isOver = week === 'next' ? daysAhead <= 0 : daysAhead < 0;
  const weeks = week && week !== 'next' ? WEEKS_AHEAD[week] : Number(isOver);
  return weeks === undefined ? undefined : fromMs + (daysAhead + 7 * weeks) * DAY_MS;
}

/** What the words leave out is such that the day lies ahead, or not long ago. */
function dateMs(words: string, fromMs: number): number | undefined {
  const [day = 0, month, year] = (words.match(/\d+/g) ?? []).map(Number).reverse();
  const from = new Date(fromMs);
  const thisYear = from.getUTCFullYear();
  if (month === undefined) {
    const isNextMonth = words.startsWith('下');
    return (isNextMonth ? [1] : [0, 1])
      .map((later) => realDate(thisYear, from.getUTCMonth() + later, day))
      .find((ms) => ms !== undefined && ms >= fromMs);
  }
  if (month > 12) return undefined;
  if (year !== undefined) return realDate(year, month - 1, day);
  return [thisYear - 1, thisYear, thisYear + 1]
    .map((candidate) => realDate(candidate, month - 1, day))
    .find((ms) => ms !== undefined && ms >= fromMs - RECENT_PAST_DAYS * DAY_MS);
}

/** The month counts from 0, and may lie in the next year. */
function realDate(year: number, month: number, day: number): number | undefined {
  const ms = Date.UTC(year, month, day);
  return new Date(ms).getUTCDate() === day ? ms : undefined;
}
