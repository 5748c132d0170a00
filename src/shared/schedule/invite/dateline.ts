import { DAY_MS, MINUTE_MS } from '#shared/time/local-time';
import { dayMs, isDated, type NamedDay } from './day';
import type { Role } from './role';
import { type NamedTime, readTime } from './time';

/** "发送时间：" or "日期：" before a date, or "王芳写道：" behind it. */
const BEFORE_IN_MAIL_HEAD = /(?:时间|日期|sent|date)\s*:\s*$/i;
const BEHIND_IN_MAIL_HEAD = /^.*(?:\n\s*)?(?:写道|wrote)/;
/** "王芳 10月14日 15:20" above or before a message, or "人事部 10月14日" below it. */
const BEFORE_ON_BARE_LINE = /^[^,。:;!?]{0,20}$/;
const BEHIND_ON_BARE_LINE = /^(?:[\s)\]][^,。:;!?\n]{0,12})?(?::(?!\d)|\n|$)/;
const BESIDE_CLOCK = /^[\s)]*(?:at )?$/;
/** Behind a signature stands nothing, or the mail that was answered. */
const LETTER_END = /^.*\s*(?:$|[-_=>]|发件人|from\b)/i;

/** Says on which day the words below it were written, or those above a signature. */
export interface Dateline {
  index: number;
  /** Behind its clock time, if it has one. */
  end: number;
  kind: 'mail head' | 'message head' | 'signature';
  /** Nothing for "星期五 18:20", which could be of any week. */
  writtenMs: number | undefined;
}

/**
 * The label is what stands before the day on its line. The clock of the letter's place is handed in as
 * if it were that of UTC, as are all days here.
 */
export function datelineAt(
  day: NamedDay & { role: Role; label: string },
  times: readonly NamedTime[],
  text: string,
  nowMs: number,
): Dateline | undefined {
  const { index, label, readings } = day;
  const clock = times.find(
    (time) =>
      time.index >= day.end && time.from.hh && BESIDE_CLOCK.test(text.slice(day.end, time.index)),
  );
  const end = clock?.end ?? day.end;
  // "时间：今天" has yet to say when.
  const isStamp = isDated(day) || clock !== undefined;
  const isInMailHead =
    BEHIND_IN_MAIL_HEAD.test(text.slice(end)) || (isStamp && BEFORE_IN_MAIL_HEAD.test(label));
  const isOnBareLine =
    isStamp && BEFORE_ON_BARE_LINE.test(label) && BEHIND_ON_BARE_LINE.test(text.slice(end));
  if (day.role !== 'plain' || clock?.until || !(isInMailHead || isOnBareLine)) return undefined;
  const isSignature = !isInMailHead && isDated(day) && LETTER_END.test(text.slice(end));
  const isWeekday = readings.every(({ kind }) => kind === 'weekday');
  const writtenMs = isWeekday ? undefined : dayMs(day, nowMs - (nowMs % DAY_MS));
  // Nobody has sent a message at an hour that is still to come.
  const minute = (!isSignature && clock && readTime(clock, '')?.begins) || 0;
  if (writtenMs !== undefined && writtenMs + minute * MINUTE_MS > nowMs) return undefined;
  if (isInMailHead) return { index, end, kind: 'mail head', writtenMs };
  return { index, end, kind: isSignature ? 'signature' : 'message head', writtenMs };
}

/** "明天" counts from the day of its own letter, not from that of one quoted below. */
export function writtenOn(
  index: number,
  datelines: readonly Dateline[],
  todayMs: number,
): number | undefined {
  const dateline =
    datelines.findLast((one) => one.index < index) ??
    datelines.find(({ kind, index: at }) => kind === 'signature' && at > index);
  return dateline ? dateline.writtenMs : todayMs;
}
