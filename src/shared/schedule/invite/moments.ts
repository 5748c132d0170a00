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
const ASKED = /^ *(?:可以|行|方便).*[吗?]/;
const THING = '官|室|地点|地址|链接|人员';
const ROUND = '([二三终]面|HR ?面|复试)';
/**
 * "正在重新安排您明天2点的面试" as far as it names what was; but not the end of "正在重新安排至明天", and not
 * "会议室正在重新安排". The groups hold the round that "HR面正在重新安排" speaks of.
 */
const REARRANGING = new RegExp(
  `${ROUND}?(?<!${THING})正在[^,]{0,4}重新[^,]{0,4}安排` +
    String.raw`(?![^,。;!?\n]{0,2}(?:${THING}))(?:[^,。;!?\n]{0,2}${ROUND})?[^,。:;!?\n至到为]*`,
);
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
  /** "面试时间：" stands before it, or a label before each of its parts. */
  isLabelled: boolean;
  isDated: boolean;
  /** Nothing where the day or the time is unclear. */
  startMs: number | undefined;
  durationMin: number | undefined;
}

export function findMoments(text: string, nowMs: number, zone: string): Moment[] {
  const letter = readLetter(text, nowMs, zone);
  if (isUnsettled(letter)) return [];
  const moments = letter.times.flatMap((time) => momentAt(time, letter, zone) ?? []);
  for (const [at, moment] of moments.entries()) {
    const last = moments[at - 1];
    const between = text.slice(last?.end, moment.index);
    // What lies in the past is no choice, and neither is "下午3点（15:00）".
    const isListed =
      LISTED.test(between) &&
      moment.role !== 'other' &&
      moment.startMs !== last?.startMs &&
      (last?.startMs ?? nowMs) >= nowMs;
    if (last && (isListed || OR.test(between))) {
      last.startMs = undefined;
      moment.startMs = undefined;
    }
  }
  return moments;
}

/**
 * Somebody brings up another hour and leaves its day to the earlier one, or another day without an hour:
 * "那3点吧", "说错了，是后天". Where nobody asks for it, "15:00" may be an office's or a message's.
 */
function isUnsettled(letter: Letter): boolean {
  const { text, days, times } = letter;
  const timedDays = times.map((time) => dayOf(time, letter)?.day);
  return (
    times.some(
      ({ role, from, end }, at) =>
        !timedDays[at] && role !== 'other' && (!from.hh || ASKED.test(text.slice(end))),
    ) || days.some((day) => day.role === 'new' && !timedDays.includes(day))
  );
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
  const { year, month, day, hour, minute } = zonedParts(nowMs, zone);
  const todayMs = Date.UTC(year, month - 1, day);
  const wallMs = Date.UTC(year, month - 1, day, hour, minute);
  const datelines = days.flatMap((found) => datelineAt(found, times, text, wallMs) ?? []);
  // When a message was sent is no time for an interview.
  const isMeant = ({ index }: { index: number }): boolean =>
    !datelines.some((one) => one.writtenMs && one.index <= index && index < one.end);
  return { text, days: days.filter(isMeant), times: times.filter(isMeant), datelines, todayMs };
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
    mail: mailAt(time.index, letter),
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
  // "今天" is often just a word.
  const far = untimed.filter(
    (day) => day.role === 'interview' || (dayMs(day, todayMs) ?? Infinity) > todayMs,
  );
  const [day, ...others] = near.length > 0 ? near : far;
  return day && others.length === 0 ? { day, isBeside: false } : undefined;
}

function roleOn(date: number | undefined, day: Day, time: Time, letter: Letter): Role {
  // "明天10点可以吗？——明天不行"
  const isRefused = letter.days.some(
    (other) => other.role === 'refused' && !other.hasOwnTime && dateOf(other, letter) === date,
  );
  return isRefused || isRearranged(time, letter) ? 'refused' : commonRole(day.role, time.role);
}

/** Of an interview that is being arranged anew, only a time that is named afterwards holds. */
function isRearranged({ index }: Time, letter: Letter): boolean {
  const words = REARRANGING.exec(letter.text);
  if (!words) return false;
  const [written, ...rounds] = words;
  const mailsBetween = mailAt(index, letter) - mailAt(words.index, letter);
  // A round that is first named here leaves this time alone. But the mail that is answered was about it.
  const before = letter.text.slice(0, words.index);
  const isAnother = rounds.some((round) => round && !before.includes(round));
  const isNamed = index < words.index + written.length && !isAnother;
  return mailsBetween > 0 || (mailsBetween === 0 && isNamed);
}

function mailAt(place: number, { datelines }: Letter): number {
  return datelines.filter(({ kind, index }) => kind === 'mail head' && index < place).length;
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
