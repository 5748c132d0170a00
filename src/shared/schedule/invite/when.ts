import {
  HOME_TIME_ZONE,
  isValidTimeZone,
  zonedParts,
  zonedWallTimeToInstant,
} from '#shared/time/zones';
import { isRealDate, type NamedDay, parseInviteDate, parseRelativeDay } from './day';
import type { InviteFields } from './fields';
import { LINK } from './meeting';
import { chineseNumeralValue } from './numerals';

const NUMBER = String.raw`(?<!\d)\d{1,2}(?!\d)|[零〇一二两三四五六七八九十]{1,3}`;
const INVITE_TIME_PATTERN = new RegExp(
  String.raw`(?<period>凌晨|早上|早晨|上午|中午|下午|傍晚|晚上|今晚)?\s*(?:` +
    String.raw`(?<!\d)(?<hh>\d{1,2}):(?<mm>\d{2})(?::\d{2})?|` +
    `(?<hour>${NUMBER}) *[点時时](?: *(?<minute>半|一刻|三刻|${NUMBER})分?)?)`,
  'g',
);
const QUARTERS: Readonly<Record<string, number>> = { 一刻: 15, 半: 30, 三刻: 45 };

const ZONE_OFFSET = /(?:GMT|UTC)\s*([+-])\s*(\d{1,2})(?::?(\d{2}))?/gi;
const STATED_LENGTH = /(?:时长|预计|约)\s*:?\s*(\d{1,3}(?:\.\d)?)\s*(分钟|min|小时|h)/i;

/** All that may stand between a date and its time, and between the two ends of a range. */
const WEEKDAY_NOTE = /^\s*(?:\(?\s*(?:周|星期|礼拜)[一二三四五六日天七]\s*\)?)?[\s,]*$/;
const UNTIL = /^\s*[-–—~至到]+\s*$/;

export function zoneFromInviteText(text: string): string | undefined {
  if (/北京时间|中国标准时间|china standard time/i.test(text)) return HOME_TIME_ZONE;
  const [offset] = text.matchAll(ZONE_OFFSET);
  if (!offset) return undefined;
  const [, sign, written, minutes = '00'] = offset;
  const hours = Number(written);
  if (hours > 14 || minutes !== '00') return undefined;
  if (hours === 0) return 'UTC';
  if (sign === '+' && hours === 8) return HOME_TIME_ZONE;
  // The names of these zones count westwards.
  const zone = `Etc/GMT${sign === '+' ? '-' : '+'}${hours}`;
  return isValidTimeZone(zone) ? zone : undefined;
}

/** The interview's start and its length. Without both a day and a time there is no start. */
export function extractInviteWhen(invitation: string, nowMs: number, zone: string): InviteFields {
  // Both hold figures that look like dates and times.
  const text = invitation.replace(LINK, ' ').replace(ZONE_OFFSET, ' ');
  const stated = { durationMin: statedLength(text) };
  const today = zonedParts(nowMs, zone);
  const days = [parseInviteDate(text, today), parseRelativeDay(text, today)].filter(
    (day) => day !== undefined,
  );
  if (!days.every(({ date }) => isRealDate(date))) return stated;

  const times = [...text.matchAll(INVITE_TIME_PATTERN)].filter(
    (time) => minuteOfDay(time) !== undefined,
  );
  const timeAfter = (day: NamedDay) => times.find((time) => endOf(time) > day.end);
  // "您 10 月 8 日的申请已通过，明天 14:00 面试": the day that has the time is the interview's.
  const hasItsTime = (day: NamedDay): boolean =>
    WEEKDAY_NOTE.test(text.slice(day.end, timeAfter(day)?.index));
  const day = days.find(hasItsTime) ?? days[0];
  const from = day && (timeAfter(day) ?? times[0]);
  if (!day || !from) return stated;

  const period = from.groups?.period ?? day.words;
  const begins = minuteOfDay(from, period) ?? 0;
  const until = times[times.indexOf(from) + 1];
  const isRange = until && UNTIL.test(text.slice(endOf(from), until.index));
  const ends = isRange ? minuteOfDay(until, period) : undefined;
  const wallTime = { ...day.date, hour: Math.floor(begins / 60), minute: begins % 60 };
  return {
    startAt: new Date(zonedWallTimeToInstant(wallTime, zone)).toISOString(),
    durationMin: ends === undefined ? stated.durationMin : minutesBetween(begins, ends),
  };
}

/** An end before the start is read on a clock face: "上午 11 点到 1 点" leaves its morning. */
function minutesBetween(begins: number, ends: number): number {
  return ends > begins ? ends - begins : (ends - begins + 1440) % 720;
}

function minuteOfDay({ groups = {} }: RegExpExecArray, defaultPeriod = ''): number | undefined {
  const { period = defaultPeriod, hh, mm, hour: hourWord = '', minute: minuteWord = '0' } = groups;
  const hour = chineseNumeralValue(hh ?? hourWord);
  const minute = QUARTERS[minuteWord] ?? chineseNumeralValue(mm ?? minuteWord);
  if (hour === undefined || hour > 24 || minute === undefined || minute > 59) return undefined;
  return hourOfDay(hour, period) * 60 + minute;
}

function hourOfDay(hour: number, period: string): number {
  if (/下午|晚/.test(period) && hour < 12) return hour + 12;
  if (period === '中午' && hour < 11) return hour + 12;
  if (/凌晨|早|上午/.test(period) && hour === 12) return 0;
  return hour % 24;
}

function statedLength(text: string): number | undefined {
  const [, amount, unit = ''] = STATED_LENGTH.exec(text) ?? [];
  return amount ? Math.round(Number(amount) * (/小时|h/i.test(unit) ? 60 : 1)) : undefined;
}

function endOf({ 0: words, index }: RegExpExecArray): number {
  return index + words.length;
}
