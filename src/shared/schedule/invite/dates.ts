import { DAY_MS, MINUTE_MS } from '#shared/time/local-time';
import { zonedParts } from '#shared/time/zones';
import { beginningOf, findTimes } from './clock';
import { DAYS, dayMs } from './day';

/** Stands for a day that can't be told. */
const SOME_DAY = '某日';

/** "2026-10-20 9:00至2026-10-22" is a time to do something in. */
const SPAN = /(?:20[\d-]{8}|某日)\s*(?:[上下]午)?\d{1,2}:\d\d\s*[-至到]\s*(?:20[\d-]{8}|某日)/g;

/** Lines that say when a mail or a message was written. "@" stands for the day and "#" for the time. */
const DATELINES: readonly RegExp[] = [
  /^\W*(?:发送时间|发件时间|日期|date|sent)\s*:\s*@[\s,]*#/i,
  /@.*(?:写道|wrote)/,
  // "王芳 10月18日 17:42", or "人事部 10月18日" below a letter
  /^[^,。:;!?@#试时]{0,20}@[\s)]*#?\s*(?:\s[^,。:;!?\s]{0,12})?:?\s*$/,
];

/** Writes the date of every day: "2026-10-22". "明天" counts from the day on which it was written. */
export function withDates(text: string, nowMs: number, zone: string): string {
  const { year, month, day, hour, minute } = zonedParts(nowMs, zone);
  const wallMs = Date.UTC(year, month - 1, day, hour, minute);
  const lines = text.split('\n').map((line) => ({ line, writtenMs: dateOfLine(line, wallMs) }));
  const signature = lines.findLast(({ line }) => line.trim())?.writtenMs;
  let fromMs = signature ?? startOfDay(wallMs);
  let dated = '';
  for (const { line, writtenMs } of lines) {
    fromMs = writtenMs ?? fromMs;
    if (writtenMs === undefined) dated += withDatesFrom(fromMs, line, dated);
    dated += '\n';
  }
  return dated.replace(SPAN, SOME_DAY);
}

function withDatesFrom(fromMs: number, line: string, linesBefore: string): string {
  return line.replace(DAYS, (days, at: number) => {
    // "下周安排面试，周三14:00" doesn't say of which week.
    const isOfSomeWeek = days.startsWith('周') && /下个?周/.test(linesBefore + line.slice(0, at));
    const ms = isOfSomeWeek ? undefined : dayMs(days, fromMs);
    return ms === undefined ? SOME_DAY : `${new Date(ms).toISOString().slice(0, 10)} `;
  });
}

/** The day on which a line says that it was written. Nobody has written one later than now. */
function dateOfLine(line: string, nowMs: number): number | undefined {
  const [days] = line.match(DAYS) ?? [];
  const ms = days && dayMs(days, startOfDay(nowMs));
  if (!ms) return undefined;
  const [time] = findTimes(line);
  const minutes = (time && beginningOf(time, '')) ?? 0;
  const outline = line
    .replace(time ? line.slice(time.index, time.end) : '#', '#')
    .replace(days, '@');
  const isPast = ms + minutes * MINUTE_MS <= nowMs;
  return isPast && DATELINES.some((dateline) => dateline.test(outline)) ? ms : undefined;
}

function startOfDay(ms: number): number {
  return ms - (ms % DAY_MS);
}
