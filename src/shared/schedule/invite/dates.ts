import { DAY_MS, MINUTE_MS } from '#shared/time/local-time';
import { beginningOf, findTimes } from './clock';

/** A date without a year that lies further back than this means next year: January, read in December. */
export const RECENT_PAST_DAYS = 60;

/** What stands for a day that can't be told. */
const SOME_DAY = '某日';

const DATE = String.raw`(?:(?:\b20\d\d年)?\b\d{1,2}月|下月)?\b\d{1,2}日`;
const DAY = `${DATE}|大?后天|前天|[昨今明]天|(?:下下|[下上本这每])?周[一二三四五六日]`;
/** "10月22日（周四）" names one day twice, "周三或周四" two. */
const BETWEEN = String.raw`(?:[ \t,()/、至到或者和及与-]|[上下]午[或和、]|\b(?:or|and|to)\b)*`;
const DAYS = new RegExp(`(?:${DAY})(?:${BETWEEN}(?:${DAY}))*`, 'g');
const PARTS = /(?:(\d+)年)?(?:(\d+|下)月)?(\d+)日|(.+)天|(.*)周(.)/;
/** "10月20日9:00至10月22日18:00" is a time to do something in. */
const SPAN = /(?:20[\d-]{8}|某日)\s*(?:[上下]午)?\d{1,2}:\d\d\s*[-至到]\s*(?:20[\d-]{8}|某日)/g;

const DAYS_AHEAD: Readonly<Record<string, number>> = {
  前: -2,
  昨: -1,
  今: 0,
  明: 1,
  后: 2,
  大后: 3,
};
const WEEKS_AHEAD: Readonly<Record<string, number>> = { 上: -1, 本: 0, 这: 0, 下: 1, 下下: 2 };

/** Where the day of a line is "@" and its time "#": when a mail or a message was written, or a letter signed. */
const STAMPS: readonly RegExp[] = [
  /^\W*(?:发送时间|发件时间|日期|date|sent)\s*:\s*@[\s,]*#/i,
  /@.*(?:写道|wrote)/,
  /^[^,。:;!?@#试时]{0,20}@[\s)]*#?\s*(?:\s[^,。:;!?\s]{0,12})?:?\s*$/,
];

/**
 * Writes the date of every day, as "2026-10-22". "明天" counts from the day on which its message was
 * written. The clock of the letter's place is handed in as if it were that of UTC, as are all days here.
 */
export function withDates(text: string, nowMs: number): string {
  const lines = text.split('\n').map((line) => ({ line, writtenMs: stampOf(line, nowMs) }));
  const signature = lines.findLast(({ line }) => line.trim())?.writtenMs;
  let writtenMs = signature ?? startOfDay(nowMs);
  let dated = '';
  for (const { line, writtenMs: stamp } of lines) {
    writtenMs = stamp ?? writtenMs;
    const before = dated;
    const plain = line.replace(DAYS, (days, at: number) => {
      // "下周安排面试，周三14:00" doesn't say of which week.
      const isUnclear = /下个?周/.test(before + line.slice(0, at)) && days.startsWith('周');
      return isoDate(isUnclear ? undefined : dayMs(days, writtenMs));
    });
    dated += stamp === undefined ? `${plain}\n` : '\n';
  }
  return dated.replace(SPAN, SOME_DAY);
}

/** The day on which a line says that its letter was written. Nobody has written one later than now. */
function stampOf(line: string, nowMs: number): number | undefined {
  const [days] = line.match(DAYS) ?? [];
  const [time] = findTimes(line);
  const clock = time ? line.slice(time.index, time.end) : '#';
  const skeleton = line.replace(days ?? '@', '@').replace(clock, '#');
  const ms = days && dayMs(days, startOfDay(nowMs));
  const minutes = (time && beginningOf(time, '')) ?? 0;
  const isPast = ms && ms + minutes * MINUTE_MS <= nowMs;
  return isPast && STAMPS.some((stamp) => stamp.test(skeleton)) ? ms : undefined;
}

/** Nothing where several days are named, or one contradicts itself. */
function dayMs(days: string, writtenMs: number): number | undefined {
  const all = (days.match(new RegExp(DAY, 'g')) ?? []).map((day) => ({
    day,
    ms: oneDayMs(day, writtenMs),
  }));
  const surest = (all.find(({ day }) => /\d日/.test(day)) ?? all[0])?.ms;
  const isOne = all.every(({ day, ms }) => {
    if (ms === undefined || surest === undefined) return false;
    if (day.includes('周')) return (ms - surest) % (7 * DAY_MS) === 0;
    // A letter may be older than it seems, so that its "明天" has come.
    return day.includes('天') ? surest <= ms : surest === ms;
  });
  return isOne ? surest : undefined;
}

function oneDayMs(words: string, writtenMs: number): number | undefined {
  const [, year, month, day, ahead, week, weekday = ''] = PARTS.exec(words) ?? [];
  if (Number(month) > 12) return undefined;
  if (day) return dateMs(Number(day), month, year, writtenMs);
  if (ahead) return writtenMs + (DAYS_AHEAD[ahead] ?? 0) * DAY_MS;
  // Counted from Monday, so that Sunday belongs to the week that it ends.
  const today = new Date(writtenMs).getUTCDay() || 7;
  const inThisWeek = '一二三四五六日'.indexOf(weekday) + 1 - today;
  const weeks = week ? WEEKS_AHEAD[week] : Number(inThisWeek < 0);
  return weeks === undefined ? undefined : writtenMs + (inThisWeek + 7 * weeks) * DAY_MS;
}

/** What the words leave out is such that the day lies ahead, or not long ago. */
function dateMs(
  day: number,
  month: string | undefined,
  year: string | undefined,
  writtenMs: number,
): number | undefined {
  const written = new Date(writtenMs);
  const thisYear = written.getUTCFullYear();
  const thisMonth = written.getUTCMonth();
  if (year) return realDate(Number(year), Number(month) - 1, day);
  const possible = Number(month)
    ? [-1, 0, 1].map((later) => realDate(thisYear + later, Number(month) - 1, day))
    : (month ? [1] : [0, 1]).map((later) => realDate(thisYear, thisMonth + later, day));
  const earliest = writtenMs - (month ? RECENT_PAST_DAYS * DAY_MS : 0);
  return possible.find((ms) => ms !== undefined && ms >= earliest);
}

/** The month counts from 0, and may lie in the next year. */
function realDate(year: number, month: number, day: number): number | undefined {
  const ms = Date.UTC(year, month, day);
  return new Date(ms).getUTCDate() === day ? ms : undefined;
}

function isoDate(ms: number | undefined): string {
  return ms === undefined ? SOME_DAY : `${new Date(ms).toISOString().slice(0, 10)} `;
}

function startOfDay(ms: number): number {
  return ms - (ms % DAY_MS);
}
