import { zonedParts, zonedWallTimeToInstant } from '#shared/time/zones';
import { type Dateline, datelineAt, writtenOn } from './dateline';
import { dayMs, findDays, isDated, type NamedDay } from './day';
import { commonRole, type Role, roleBetween, SENTENCE_END } from './role';
import { findTimes, type NamedTime, OR, readTime } from './time';

/** Nothing but such words stands between a day and its own time. */
const BESIDE = /^(?:[ \t,():\]T的在于为是约]|北京时间|面试|时间|at|from)*$/i;
const BESIDE_BACKWARDS = /^[\s,(]*(?:on)?\s*$/i;
const UNTIL = /^\s*[-–—~至到]\s*$/;
/** "1）10月22日 14:00  2）10月23日 10:00": no words stand between the two. */
const LISTED = /^[^\p{Ll}\p{Lo}]*$/u;
/** Asked of a time alone, it puts an earlier one in doubt. */
const ASKED = /^ *(?:可以|行|方便).*[吗?]/;
const LABEL = /(?:时间|日期|date|time|when)\s*:\s*$/i;

interface Day extends NamedDay {
  role: Role;
  /** What stands before it on its line. */
  label: string;
  hasOwnTime: boolean;
}

interface Time extends NamedTime {
  role: Role;
  label: string;
}

interface Letter {
  text: string;
  days: readonly Day[];
  times: readonly Time[];
  datelines: readonly Dateline[];
  todayMs: number;
}

/** A day with its time, as a text names them. */
export interface Moment {
  index: number;
  end: number;
  role: Role;
  /** How many mails stand above: those that were answered follow the answer. */
  mail: number;
  isBeside: boolean;
  /** "面试时间：" stands before it, or a label before each of its parts. */
  isLabelled: boolean;
  isDated: boolean;
  /** Nothing where the day or the time is unclear. */
  startMs: number | undefined;
  durationMin: number | undefined;
}

export function findMoments(text: string, nowMs: number, zone: string): Moment[] {
  const letter = readLetter(text, nowMs, zone);
  const isHaggled = letter.times.some(
    (time) => ASKED.test(text.slice(time.end)) && !dayOf(time, letter),
  );
  if (isHaggled) return [];
  const moments = letter.times.flatMap((time) => momentAt(time, letter, zone) ?? []);
  for (const [at, moment] of moments.entries()) {
    const last = moments[at - 1];
    const between = text.slice(last?.end, moment.index);
    // What lies in the past is the date of a message, and no choice.
    const isListed =
      LISTED.test(between) && moment.role !== 'other' && (last?.startMs ?? nowMs) >= nowMs;
    if (last && (isListed || OR.test(between))) {
      last.startMs = undefined;
      moment.startMs = undefined;
    }
  }
  return moments;
}

/** All days and times, each with what the words between it and its neighbours tell. */
function readLetter(text: string, nowMs: number, zone: string): Letter {
  const foundDays = findDays(text);
  const all = [...foundDays, ...findTimes(text, foundDays)].sort((a, b) => a.index - b.index);
  const days: Day[] = [];
  const times: Time[] = [];
  for (const [at, mention] of all.entries()) {
    const next = all[at + 1];
    const before = text.slice(all[at - 1]?.end ?? 0, mention.index);
    const behind = text.slice(mention.end, next?.index);
    const role = roleBetween(before, behind);
    const label = before.split('\n').at(-1) ?? '';
    if ('readings' in mention) {
      const hasOwnTime = next !== undefined && 'from' in next && BESIDE.test(behind);
      days.push({ ...mention, role, label, hasOwnTime });
    } else {
      times.push({ ...mention, role, label });
    }
  }
  const { year, month, day } = zonedParts(nowMs, zone);
  const todayMs = Date.UTC(year, month - 1, day);
  const datelines = days.flatMap((found) => datelineAt(found, text, todayMs) ?? []);
  return { text, days, times, datelines, todayMs };
}

function momentAt(time: Time, letter: Letter, zone: string): Moment | undefined {
  const { text, days } = letter;
  const found = dayOf(time, letter);
  if (!found) return undefined;
  const { day, isBeside } = found;
  const date = dateOf(day, letter);
  const read = readTime(time, text.slice(day.index, time.index));
  // "10月20日9:00至10月22日18:00" is a time to do something in.
  const next = days.find(({ index }) => index >= time.end);
  const isSpan =
    next && UNTIL.test(text.slice(time.end, next.index)) && dateOf(next, letter) !== date;
  return {
    index: isBeside ? Math.min(day.index, time.index) : time.index,
    end: isBeside ? Math.max(day.end, time.end) : time.end,
    role: isSpan ? 'other' : roleOn(date, day, time, letter),
    mail: letter.datelines.filter(({ kind, index }) => kind === 'mail head' && index < time.index)
      .length,
    isBeside,
    isLabelled: isBeside
      ? LABEL.test(day.index < time.index ? day.label : time.label)
      : LABEL.test(day.label) && LABEL.test(time.label),
    isDated: isDated(day),
    startMs: date !== undefined && read ? instantOf(date, read.begins, zone) : undefined,
    durationMin: read?.durationMin,
  };
}

/**
 * The day of a time: the one at its side, else the one that its sentence speaks of, else the only one
 * in the text that lacks a time.
 */
function dayOf(
  time: Time,
  { text, days, todayMs }: Letter,
): { day: Day; isBeside: boolean } | undefined {
  const wordsSince = ({ end }: Day): string => text.slice(end, time.index);
  const isInSentence = (day: Day): boolean =>
    day.end <= time.index && !SENTENCE_END.test(wordsSince(day));

  const before = days.findLast(({ end }) => end <= time.index);
  if (before && BESIDE.test(wordsSince(before))) return { day: before, isBeside: true };
  const behind = days.find(({ index }) => index >= time.end);
  const isBehind = behind && BESIDE_BACKWARDS.test(text.slice(time.end, behind.index));
  if (isBehind && !behind.hasOwnTime) return { day: behind, isBeside: true };

  // "10月22日13:30签到，14:00面试" stays on its day, and so does "原定周三2点。现改到3点".
  const isSettled = before?.hasOwnTime || !['plain', 'interview'].includes(before?.role ?? '');
  const staysOnDay = before && ((isSettled && isInSentence(before)) || time.role === 'new');
  if (staysOnDay) return { day: before, isBeside: false };

  const untimed = days.filter(
    ({ hasOwnTime, role }) => !hasOwnTime && !['other', 'refused'].includes(role),
  );
  const near = untimed.filter(isInSentence);
  // "今天" is often just a word, and today's date a signature.
  const far = untimed.filter((day) => {
    const date = dayMs(day, todayMs) ?? Infinity;
    const isLabelled = date === todayMs && LABEL.test(day.label);
    return date > todayMs || isLabelled || day.role === 'interview';
  });
  const [day, ...others] = near.length > 0 ? near : far;
  return day && others.length === 0 ? { day, isBeside: false } : undefined;
}

function roleOn(date: number | undefined, day: Day, time: Time, letter: Letter): Role {
  const { days, todayMs } = letter;
  // "明天10点可以吗？——明天不行"
  const isRefused = days.some(
    (other) => other.role === 'refused' && !other.hasOwnTime && dateOf(other, letter) === date,
  );
  const role = isRefused ? 'refused' : commonRole(day.role, time.role);
  // For an interview today, people write "今天". So when today's date is written out, and nothing says
  // that it is the interview's, it is the date of the letter.
  return role === 'plain' && isDated(day) && date === todayMs ? 'other' : role;
}

function dateOf(day: Day, letter: Letter): number | undefined {
  const fromMs = isDated(day)
    ? letter.todayMs
    : writtenOn(day.index, letter.datelines, letter.todayMs);
  return fromMs === undefined ? undefined : dayMs(day, fromMs);
}

function instantOf(dateMs: number, minutes: number, zone: string): number {
  const date = new Date(dateMs);
  const wallTime = {
    year: date.getUTCFullYear(),
    month: date.getUTCMonth() + 1,
    day: date.getUTCDate(),
    hour: Math.floor(minutes / 60),
    minute: minutes % 60,
  };
  return zonedWallTimeToInstant(wallTime, zone);
}
