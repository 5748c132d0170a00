import { DAY_MS } from '#shared/time/local-time';
import { chineseNumeralValue } from './numerals';
import { DIRECTLY_TIMED, NUMERAL } from './time';

/** A date without a year that lies further back than this means next year: January, read in December. */
export const RECENT_PAST_DAYS = 60;

/** What the words for a day say. The kinds stand in the order in which one outweighs another. */
type Reading =
  | {
      kind: 'date';
      year?: number | undefined;
      month?: number | undefined;
      /** "下个月20号" */
      monthsAhead?: number | undefined;
      day: number;
    }
  | { kind: 'ahead'; days: number }
  /** Monday is 1, Sunday 7. Without `weeks` it is the next such day. */
  | { kind: 'weekday'; weekday: number; weeks?: number | undefined }
  /** "每周三", "next Friday", 3/4/2026: nobody could say which day that is. */
  | { kind: 'unclear' };

const KINDS: readonly Reading['kind'][] = ['unclear', 'date', 'ahead', 'weekday'];

/** A day that a text names, at times in two ways: "10月22日（周四）". */
export interface NamedDay {
  index: number;
  end: number;
  readings: Reading[];
}

const DAYS_AHEAD: Readonly<Record<string, number>> = {
  前天: -2,
  昨: -1,
  今: 0,
  today: 0,
  tonight: 0,
  明: 1,
  tomorrow: 1,
  后天: 2,
  大后天: 3,
};
const WEEKS_AHEAD: Readonly<Record<string, number>> = { 上: -1, 本: 0, 这: 0, 下: 1, 下下: 2 };
const MONTHS = 'jan feb mar apr may jun jul aug sep oct nov dec'.split(' ');
const WEEKDAYS = 'mon tue wed thu fri sat sun'.split(' ');
const MONTH = String.raw`\b(${MONTHS.join('|')})[a-z]*\.?`;
const ORDINAL = '(?:st|nd|rd|th)?';

type Form = readonly [words: RegExp, read: (...parts: (string | undefined)[]) => Reading];

/** The ways to name a day. Where two could read the same words, the earlier one does. */
const FORMS: readonly Form[] = [
  // 2026-10-22, 2026年10月22日
  [
    /(?<!\d)(20\d\d)\s*[-/.年]\s*(\d{1,2})\s*[-/.月]\s*(\d{1,2})(?!\d)(?:\s*[日号])?/g,
    (year, month, day) => date(day, month, year),
  ],
  // 10月22日, 十月二十二号; "10月22 14:00"
  [
    new RegExp(
      String.raw`(?:[〇零一二三四五六七八九]{4}年\s*)?(?<!\d)(${NUMERAL})\s*月\s*` +
        String.raw`(?:(${NUMERAL})\s*[日号]|(\d{1,2})(?=${DIRECTLY_TIMED}|\s*[-~至到、]\s*\d+[日号]))`,
      'gi',
    ),
    (month, day, bareDay) => date(day ?? bareDay, month),
  ],
  // 10/22/2026
  [/(?<!\d)(\d{1,2})[/.](\d{1,2})[/.](20\d\d)(?!\d)/g, westernDate],
  // 10/22 14:00
  [
    new RegExp(String.raw`(?<!\d[-/.:]?)(\d{1,2})[-/.](\d{1,2})(?!\d)(?=${DIRECTLY_TIMED})`, 'gi'),
    (month, day) => date(day, month),
  ],
  // 下个月20号
  [
    new RegExp(String.raw`(?<!下)([本这下次])个?月\s*(${NUMERAL})\s*[日号]`, 'g'),
    (month = '', day) => ({ ...date(day), monthsAhead: '下次'.includes(month) ? 1 : 0 }),
  ],
  // "22号下午" and the end of "22日至23日", but not "人民路22号" or "建国里22号"
  [
    new RegExp(
      String.raw`(?<![\d路街道巷弄园区段村厦第廿]|[^这那]里)(${NUMERAL})\s*[日号]` +
        String.raw`(?:(?=${DIRECTLY_TIMED})|(?<=(?:[日号]|月\s*\d+)\s*[-~–—至到、]\s*\d+\s*[日号]))`,
      'g',
    ),
    (day) => date(day),
  ],
  // Oct 22, 2026
  [
    new RegExp(String.raw`${MONTH}\s*(\d{1,2})${ORDINAL}\b(?!:)(?:,?\s*(20\d\d))?`, 'gi'),
    (month, day, year) => date(day, monthNumber(month), year),
  ],
  // 22nd of October
  [
    new RegExp(String.raw`\b(\d{1,2})${ORDINAL}\s+(?:of\s+)?${MONTH}(?:,?\s*(20\d\d))?`, 'gi'),
    (day, month, year) => date(day, monthNumber(month), year),
  ],
  [
    /(大后天|后天|前天|[昨今明](?=[天日儿早晚]))(?:(?<=[昨今明])[天日儿早晚])?|\b(today|tonight|tomorrow)\b/gi,
    (word = '', english = '') => ({
      kind: 'ahead',
      days: DAYS_AHEAD[word || english.toLowerCase()] ?? 0,
    }),
  ],
  // "每周三次", "本周日程" and "下周二面" name no such day.
  [
    /(第.|最后一|每|大下|上|本|这|下下|下)?个?(?:周[\s,的]+)?(?:周|週|星期|礼拜)([一二三四五六日天七]|[1-7](?!\d))(?![次程]|面(?![试谈聊]))/g,
    (week, day = '') =>
      week && !(week in WEEKS_AHEAD)
        ? { kind: 'unclear' }
        : weekday(chineseNumeralValue(day) ?? 7, week),
  ],
  [
    new RegExp(String.raw`\b(next\s+|every\s+)?(${WEEKDAYS.join('|')})(?:[a-z]*day)?s?\b`, 'gi'),
    (week, day = '') =>
      week ? { kind: 'unclear' } : weekday(WEEKDAYS.indexOf(day.toLowerCase()) + 1),
  ],
];

const NEXT_WEEK = /下个?(?:周|星期|礼拜)(?![一二三四五六日天七\d])/;
const SAME_DAY = /^[\s,(]*$/;
/** "10月15日" above "明天下午3点" dates the message. */
const SAME_DAY_AHEAD = /^[ \t,(]*$/;
const OTHER_DAY = /^[\s)]*(?:[-~–—至到、/,或和及与]|或者|or|and|to)[\s(]*$/;

/** It has a date, and doesn't count from the day of the letter. */
export function isDated({ readings }: NamedDay): boolean {
  return readings.some(({ kind }) => kind === 'date');
}

/** All days that a text names, in their order. */
export function findDays(text: string): NamedDay[] {
  const found: NamedDay[] = [];
  for (const [words, read] of FORMS) {
    for (const match of text.matchAll(words)) {
      const { index } = match;
      const end = index + match[0].length;
      if (found.some((day) => index < day.end && day.index < end)) continue;
      const reading = read(...match.slice(1));
      // "下周安排面试，周三14:00" doesn't say of which week.
      const isOfSomeWeek = reading.kind === 'weekday' && reading.weeks === undefined;
      const isUnclear = isOfSomeWeek && NEXT_WEEK.test(text.slice(0, index));
      found.push({ index, end, readings: [isUnclear ? { kind: 'unclear' } : reading] });
    }
  }
  return joined(
    found.sort((a, b) => a.index - b.index),
    text,
  );
}

/** "10月22日（周四）" is one day; of "周三或周四" and "周一至周五" neither can be told. */
function joined(days: readonly NamedDay[], text: string): NamedDay[] {
  const result: NamedDay[] = [];
  for (const day of days) {
    const last = result.at(-1);
    const between = last ? text.slice(last.end, day.index) : undefined;
    const kind = day.readings[0]?.kind;
    const isNewKind = last?.readings.every((reading) => reading.kind !== kind);
    const sameDay = kind === 'ahead' ? SAME_DAY_AHEAD : SAME_DAY;
    if (last && between !== undefined && sameDay.test(between) && isNewKind) {
      last.end = day.end;
      last.readings.push(...day.readings);
    } else {
      if (last && between !== undefined && OTHER_DAY.test(between)) {
        last.readings.push({ kind: 'unclear' });
        day.readings.push({ kind: 'unclear' });
      }
      result.push(day);
    }
  }
  return result;
}

/**
 * The day as the UTC midnight of its date; nothing where its words contradict each other or name a
 * day that no calendar has. "明天" counts from the day on which the text was written.
 */
export function dayMs({ readings }: NamedDay, writtenMs: number): number | undefined {
  const [surest, ...others] = readings.toSorted(
    (a, b) => KINDS.indexOf(a.kind) - KINDS.indexOf(b.kind),
  );
  const ms = surest && resolve(surest, writtenMs);
  return others.every((other) => agrees(other, ms, writtenMs)) ? ms : undefined;
}

/** A letter may be older than it seems, so "下周四（10月22日）" can come sooner than counted from today. */
function agrees(reading: Reading, ms: number | undefined, writtenMs: number): boolean {
  const counted = resolve(reading, writtenMs);
  if (ms === undefined || counted === undefined) return false;
  if (reading.kind !== 'weekday') return ms <= counted;
  const isThatWeek = reading.weeks === undefined || ms <= counted;
  return isThatWeek && weekdayOf(ms) === reading.weekday;
}

function resolve(reading: Reading, fromMs: number): number | undefined {
  switch (reading.kind) {
    case 'date':
      return dateMs(reading, fromMs);
    case 'ahead':
      return fromMs + reading.days * DAY_MS;
    case 'weekday': {
      // Counted from Monday, so that Sunday belongs to the week that it ends.
      const inThisWeek = reading.weekday - weekdayOf(fromMs);
      const weeks = reading.weeks ?? (inThisWeek < 0 ? 1 : 0);
      return fromMs + (inThisWeek + 7 * weeks) * DAY_MS;
    }
    case 'unclear':
      return undefined;
  }
}

/** What the words leave out is such that the day lies ahead, or not long ago. */
function dateMs(
  { year, month, monthsAhead, day }: Extract<Reading, { kind: 'date' }>,
  fromMs: number,
): number | undefined {
  const from = new Date(fromMs);
  const thisYear = from.getUTCFullYear();
  if (month === undefined) {
    return (monthsAhead === undefined ? [0, 1] : [monthsAhead])
      .map((later) => realDate(thisYear, from.getUTCMonth() + later, day))
      .find((ms) => ms !== undefined && ms >= fromMs);
  }
  if (month < 1 || month > 12) return undefined;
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

function weekdayOf(ms: number): number {
  return new Date(ms).getUTCDay() || 7;
}

function date(day = '', month?: string, year?: string): Reading {
  return {
    kind: 'date',
    year: year ? Number(year) : undefined,
    month: month === undefined ? undefined : (chineseNumeralValue(month) ?? 0),
    day: chineseNumeralValue(day) ?? 0,
  };
}

function weekday(day: number, week?: string): Reading {
  return { kind: 'weekday', weekday: day, weeks: week ? WEEKS_AHEAD[week] : undefined };
}

function monthNumber(name = ''): string {
  return String(MONTHS.indexOf(name.toLowerCase()) + 1);
}

/** "10/22/2026"; of "3/4/2026" nobody knows which is the month. */
function westernDate(one = '', other = '', year = ''): Reading {
  if (Number(one) > 12) return date(one, other, year);
  if (Number(other) > 12 || one === other) return date(other, one, year);
  return { kind: 'unclear' };
}
