const CLOCK = String.raw`(?:(凌晨|上午|中午|下午|晚上)\s*)?\b(\d{1,2}):(\d\d)`;
/** A "-" that begins a line lists what follows. */
export const UNTIL = String.raw`(?: *-|\s*(?:至|到|to))\s*`;
/** A time, or the span from one to another. */
export const TIME = new RegExp(`${CLOCK}(?:${UNTIL}${CLOCK})?`, 'g');
const PERIOD = /凌晨|上午|中午|下午|晚上/g;

/** The hours that people call so. */
const HOURS: Readonly<Record<string, readonly [first: number, last: number]>> = {
  凌晨: [0, 6],
  上午: [6, 11],
  中午: [11, 14],
  下午: [12, 23],
  晚上: [17, 23],
};

interface Clock {
  period: string | undefined;
  hour: string;
  minute: string;
}

export interface NamedTime {
  index: number;
  end: number;
  from: Clock;
  until: Clock | undefined;
}

/** All times of a text in the one spelling. */
export function findTimes(text: string): NamedTime[] {
  return [...text.matchAll(TIME)].map((match) => {
    const [words, period, hour = '', minute = '', endPeriod, endHour, endMinute = ''] = match;
    return {
      index: match.index,
      end: match.index + words.length,
      from: { period, hour, minute },
      until: endHour ? { period: endPeriod, hour: endHour, minute: endMinute } : undefined,
    };
  });
}

/**
 * When it begins, in minutes of the day. A time without a part of the day takes the one that stands
 * between it and its day, or that of its end: "2:00-下午3:00".
 */
export function beginningOf({ from, until }: NamedTime, wordsBefore: string): number | undefined {
  if (from.period) return minuteOfDay(from, from.period);
  const [period] = wordsBefore.match(PERIOD)?.slice(-1) ?? [];
  if (period) return minuteOfDay(from, period) ?? minuteOfDay(from);
  const inSameHalf = until?.period && minuteOfDay(from, until.period);
  const ends = until && minuteOfDay(until, until.period);
  return inSameHalf && ends && inSameHalf < ends ? inSameHalf : minuteOfDay(from);
}

/** An end up to twelve is read on a clock face: "下午2:00-4:00". */
export function lengthOf({ until }: NamedTime, begins: number): number | undefined {
  if (!until) return undefined;
  const ends = Number(until.hour) * 60 + Number(until.minute);
  return (ends - begins + 1440) % (Number(until.hour) > 12 ? 1440 : 720);
}

/** Nothing where the hour contradicts its part of the day, or could lie in either half of it. */
function minuteOfDay({ hour, minute }: Clock, period?: string): number | undefined {
  const written = Number(hour);
  const onFace = written % 12;
  const [first, last] = HOURS[period ?? ''] ?? [0, 23];
  const read = [written, onFace, onFace + 12].find((one) => one >= first && one <= last);
  const isUnclear = !period && /^[1-7]$/.test(hour);
  const isTime = written < 24 && Number(minute) < 60;
  return read === undefined || isUnclear || !isTime ? undefined : read * 60 + Number(minute);
}
