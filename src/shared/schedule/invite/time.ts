import { chineseNumeralValue } from './numerals';

export const NUMERAL = String.raw`(?<!\d)\d{1,2}(?!\d)|[零〇一二两三四五六七八九十]{1,3}`;

/** "早" and "晚" alone count beside a day or a number, but not in "早一点". */
const PERIOD =
  '凌晨|清晨|半夜|深夜|早上|早晨|上午|中午|下午|午后|傍晚|晚上|晚间|夜里|' +
  String.raw`(?<=[昨今明日号一二三四五六天])[早晚](?!\s*一?点)|(?<!最)[早晚](?=\s*(?:\d|[二两三四五六七八九十]+点))`;
const HALF = String.raw`[ap]\.?m\b\.?`;

/** What follows a date that is written so briefly that it could also be something else. */
export const DIRECTLY_TIMED = String.raw`[\s()]*(?:周|星期|礼拜|${PERIOD}|(?:${NUMERAL})\s*(?:[:点时]|${HALF}))`;

/** "10点二楼见" names no minute. */
const EXACT_MINUTE = String.raw`(?:\d{2}|[零〇一二三四五六七八九十]{2,3})(?![\d楼层号人])`;

const TIME = new RegExp(
  String.raw`(?:(?<period>${PERIOD}|${HALF})[\s(]*)?(?:` +
    String.raw`(?<!\d[:.]?)(?<hh>\d{1,2}):(?<mm>\d{2})(?::\d{2})?(?![\d:])|` +
    String.raw`(?<hour>${NUMERAL})\s*(?:[点點时時](?: *(?<minute>半|一刻|三刻|整|钟|(?:${NUMERAL})(?=分)|${EXACT_MINUTE})分?)?|(?=${HALF})))` +
    String.raw`(?:\s*(?<half>${HALF}|[上下]午(?!\s*[\d(])))?`,
  'gi',
);
const QUARTERS: Readonly<Record<string, number>> = { 整: 0, 钟: 0, 一刻: 15, 半: 30, 三刻: 45 };

/** "请注意以下 2 点" is no time; such words are one beside a day, a label or what happens then. */
const BEFORE_HOUR = /(?:□[\s,)的在]*|[-~–—至到:]\s*)$/;
const AFTER_HOUR =
  /^\s*(?:[-~–—至到]\s*[\d一二两三四五六七八九十]|开始|准时|左右|面试|可以|见|[吧呢吗行,。!?;~\n]|$)/;
const COUNTED = /[早晚快慢有这几共下意]\s*$/;

const UNTIL = /^\s*(?:[-–—~至到]+|to)\s*$/;
export const OR = /^\s*(?:[/、和]|,?\s*(?:或者?|or))\s*$/;
const SHORT_RANGE = new RegExp(
  String.raw`(?<![\d:])(\d{1,2})(?=\s*[-–—~至到]\s*\d{1,2}\s*(?:点|时(?!间)|${HALF}))`,
  'gi',
);

/** The hours that people call so. */
const PARTS_OF_DAY: readonly (readonly [words: RegExp, first: number, last: number])[] = [
  [/凌晨/, 0, 6],
  [/^a/i, 0, 11],
  [/早|晨|上午/, 6, 11],
  [/中午/, 11, 14],
  [/下午|午后/, 12, 19],
  [/晚|夜/, 17, 23],
  [/^p/i, 12, 23],
];
/** "3 点" means the afternoon. */
const WORKING_HOURS = ['', 8, 18] as const;

type Clock = Readonly<Record<string, string | undefined>>;

/** A time that a text names, or the span from one to another. */
export interface NamedTime {
  index: number;
  end: number;
  from: Clock;
  until?: Clock;
}

/** "2-4 点" says in full what it means. */
export function withFullRanges(text: string): string {
  return text.replace(SHORT_RANGE, '$1点');
}

/** All times that a text names beside its days. Of "2点或3点" neither can be told. */
export function findTimes(
  textWithDays: string,
  days: readonly { index: number; end: number }[],
): NamedTime[] {
  // "周二十点" is ten o'clock on a Tuesday.
  let text = textWithDays;
  for (const { index, end } of days) {
    text = text.slice(0, index) + '□'.repeat(end - index) + text.slice(end);
  }
  const found: NamedTime[] = [];
  for (const { 0: words, index, groups = {} } of text.matchAll(TIME)) {
    const end = index + words.length;
    const last = found.at(-1);
    if (last && !last.until && UNTIL.test(text.slice(last.end, index))) {
      Object.assign(last, { until: groups, end });
    } else if (last && OR.test(text.slice(last.end, index))) {
      Object.assign(last, { from: {}, end });
    } else if (isTime(groups, text.slice(0, index), text.slice(end))) {
      found.push({ index, end, from: groups });
    }
  }
  return found;
}

function isTime({ period, hh, minute, half }: Clock, before: string, after: string): boolean {
  if (period || hh || minute || half) return true;
  return BEFORE_HOUR.test(before) || (AFTER_HOUR.test(after) && !COUNTED.test(before));
}

/**
 * When it begins, in minutes of the day, and how long it lasts. Nothing where that is unclear. A
 * time without a part of the day takes the one that `wordsBefore` name: "今晚方便的话，8 点".
 */
export function readTime(
  { from, until }: NamedTime,
  wordsBefore: string,
): { begins: number; durationMin?: number } | undefined {
  if (wordsBefore.includes('或')) return undefined;
  const [named, ...others] = new Set(wordsBefore.match(new RegExp(PERIOD, 'g')));
  const period = from.half ?? from.period ?? (others.length === 0 ? named : undefined);
  const ends = until && minuteOfDay(until, until.half ?? until.period ?? period, true);
  // "2:00 - 3:00 PM" says the afternoon once for both, but "11:00 - 1:00 PM" begins before noon.
  const inSameHalf = period ? undefined : minuteOfDay(from, until?.half);
  const isInSameHalf = inSameHalf !== undefined && ends !== undefined && inSameHalf < ends;
  const begins = isInSameHalf
    ? inSameHalf
    : (minuteOfDay(from, period) ?? (from.period || from.half ? undefined : minuteOfDay(from)));
  if (begins === undefined) return undefined;
  return ends === undefined ? { begins } : { begins, durationMin: minutesBetween(begins, ends) };
}

/** An end before the start is read on a clock face: "上午 11 点到 1 点" leaves its morning. */
function minutesBetween(begins: number, ends: number): number {
  return ends > begins ? ends - begins : (ends - begins + 1440) % 720;
}

function minuteOfDay(clock: Clock, period?: string, isEnd = false): number | undefined {
  const { hh, mm, hour: hourWord = '', minute: minuteWord = '0' } = clock;
  const written = chineseNumeralValue(hh ?? hourWord);
  const minute =
    QUARTERS[minuteWord] ?? chineseNumeralValue(mm ?? minuteWord.replace(/^[零〇]/, ''));
  if (written === undefined || written > 24 || minute === undefined || minute > 59) {
    return undefined;
  }
  // A form that holds only a day prints it as "2026-10-22 00:00".
  const isDayOnly = hh !== undefined && written === 0 && minute === 0;
  const stated = isDayOnly ? undefined : hourOfDay(written, period, hh);
  const hour = stated ?? (isEnd ? written % 24 : undefined);
  return hour === undefined ? undefined : hour * 60 + minute;
}

/** Nothing where the hour contradicts its part of the day, or could lie in either half of it. */
function hourOfDay(hour: number, period?: string, digits?: string): number | undefined {
  const part = PARTS_OF_DAY.find(([words]) => period && words.test(period));
  // "06:05" is early in the morning, but "2:00" could also be in the afternoon.
  if (!part && digits && /^[1-6]$/.test(digits)) return undefined;
  if (!part && (digits || hour > 12)) return hour < 24 ? hour : undefined;
  const [, first, last] = part ?? WORKING_HOURS;
  const otherHalf = hour === 12 ? 0 : hour && hour + 12;
  return [hour, otherHalf].find((one) => one >= first && one <= last);
}
