import { DAY_MS } from '#shared/time/local-time';
import { zonedParts } from '#shared/time/zones';
import { UNTIL } from './clock';
import { datelineIn } from './dateline';
import { DAYS, dayMs } from './day';

/** Stands for a day that can't be told. */
export const SOME_DAY = '某日';

/** "2026-10-20 9:00至2026-10-20 9:30" names its day twice. */
const SAME_DAY = new RegExp(String.raw`(20[\d-]{8})([^\d\n]{0,4}\d{1,2}:\d\d${UNTIL})\1\s*`, 'g');
/** "2026-10-20 9:00至2026-10-22" is a time to do something in. */
const SPAN = new RegExp(
  String.raw`(?:20[\d-]{8}|某日)\s*(?:[上下]午)?\d{1,2}:\d\d${UNTIL}(?:20[\d-]{8}|某日)`,
  'g',
);

/**
 * Writes the date of every day: "2026-10-22". "明天" counts from the day on which it was written, so
 * that the lines which tell this day go.
 */
export function withDates(text: string, nowMs: number, zone: string): string {
  const { year, month, day, hour, minute } = zonedParts(nowMs, zone);
  const wallMs = Date.UTC(year, month - 1, day, hour, minute);
  const lines = text.trim().split('\n');
  const datelines = lines.map((line, at) =>
    datelineIn(line, wallMs, at > 0 && at === lines.length - 1),
  );
  let fromMs = datelines.at(-1)?.writtenMs ?? wallMs - (wallMs % DAY_MS);
  let dated = '';
  for (const [at, line] of lines.entries()) {
    fromMs = datelines[at]?.writtenMs ?? fromMs;
    if (!datelines[at]) dated += `${withDatesFrom(fromMs, line, dated)}\n`;
  }
  return dated.replace(SAME_DAY, '$1$2').replace(SPAN, SOME_DAY);
}

function withDatesFrom(fromMs: number, line: string, linesBefore: string): string {
  return line.replace(DAYS, (days, at: number) => {
    // "下周安排面试，周三14:00" doesn't say of which week.
    const isOfSomeWeek = /^周\D*$/.test(days) && /下个?周/.test(linesBefore + line.slice(0, at));
    const ms = isOfSomeWeek ? undefined : dayMs(days, fromMs);
    return ms === undefined ? SOME_DAY : `${new Date(ms).toISOString().slice(0, 10)} `;
  });
}
