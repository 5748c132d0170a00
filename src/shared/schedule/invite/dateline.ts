import { dayMs, isDated, type NamedDay } from './day';
import type { Role } from './role';

/** "发送时间：" or "日期：" before a date, or "王芳写道：" behind it. */
const BEFORE_IN_MAIL_HEAD = /(?:时间|日期|sent|date)\s*:\s*$/i;
const BEHIND_IN_MAIL_HEAD = /^.*(?:\n\s*)?(?:写道|wrote)/;
/** "王芳 10月14日 15:20" above or before a message, or "人事部 10月14日" below it. */
const BEFORE_ON_BARE_LINE = /^[^,。:;!?]{0,20}$/;
const BEHIND_ON_BARE_LINE = /^[\s上下午晚早\d:()\]]*[^,。:;!?\n]{0,12}(?:[:\n]|$)/;
const CLOCK = /^[\s上下午晚]*(?:at )?\d{1,2}:\d{2}/;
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

/** The label is what stands before the day on its line. */
export function datelineAt(
  day: NamedDay & { role: Role; label: string },
  text: string,
  todayMs: number,
): Dateline | undefined {
  const { index, label, readings } = day;
  const behind = text.slice(day.end);
  const clock = CLOCK.exec(behind)?.[0] ?? '';
  const end = day.end + clock.length;
  const isInMailHead = BEFORE_IN_MAIL_HEAD.test(label) || BEHIND_IN_MAIL_HEAD.test(behind);
  const isOnBareLine = BEFORE_ON_BARE_LINE.test(label) && BEHIND_ON_BARE_LINE.test(behind);
  const isStamp = isOnBareLine && (isDated(day) || clock);
  if (day.role !== 'plain' || !(isInMailHead || isStamp)) return undefined;
  const isWeekday = readings.every(({ kind }) => kind === 'weekday');
  const writtenMs = isWeekday ? undefined : dayMs(day, todayMs);
  if (writtenMs !== undefined && writtenMs > todayMs) return undefined;
  if (isInMailHead) return { index, end, kind: 'mail head', writtenMs };
  const isSignature = isDated(day) && LETTER_END.test(behind);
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
