import { DAY_MS, MINUTE_MS } from '#shared/time/local-time';
import { beginningOf, findTimes } from './clock';
import { DAYS, dayMs } from './day';

/** "@" stands for the day, and "#" for the time. */
const IN_MAIL_HEAD = /^\W*(?:发送时间|发件时间|日期|date|sent) ?: ?@[ ,]*#|@.*(?:写道|wrote)/i;
/** "王芳 10月18日 17:42", "17:42 王芳", "人事部 10月18日" */
const BESIDE_NAME = /^[\p{L}\d ()·-]{0,20}(?:@[ )]*#?|#)(?: [\p{L}\d ()·-]{0,12})?:?$/u;
const NO_NAME = /[试您的在]|时间/;

/** A line that says when a mail or a message was written, or a letter signed. */
interface Dateline {
  /** Nothing for "王芳 17:42". */
  writtenMs: number | undefined;
}

/** Nobody has written a line later than now. But the last one dates the letter, whatever hour it names. */
export function datelineIn(line: string, nowMs: number, isLast: boolean): Dateline | undefined {
  const [days] = line.match(DAYS) ?? [];
  const [time] = findTimes(line);
  const outline = line
    .replace(time ? line.slice(time.index, time.end) : '#', '#')
    .replace(days ?? '@', '@');
  const isBesideName = BESIDE_NAME.test(outline) && !NO_NAME.test(outline);
  if (time?.until || !(isBesideName || IN_MAIL_HEAD.test(outline))) return undefined;
  const todayMs = nowMs - (nowMs % DAY_MS);
  // "下午2:00" answers a question. Chat programs write just "17:42" above what was said today.
  if (!days && time?.from.period) return undefined;
  if (!days) return { writtenMs: outline === '#' ? todayMs : undefined };
  const writtenMs = dayMs(days, todayMs);
  const isSignature = isLast && /\d/.test(days);
  const minutes = (!isSignature && time && beginningOf(time, '')) || 0;
  const isPast = writtenMs !== undefined && writtenMs + minutes * MINUTE_MS <= nowMs;
  return isPast ? { writtenMs } : undefined;
}
