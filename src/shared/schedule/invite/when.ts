import { DAY_MS } from '#shared/time/local-time';
import { zonedWallTimeToInstant } from '#shared/time/zones';
import { beginningOf, findTimes, lengthOf } from './clock';
import { RECENT_PAST_DAYS } from './day';
import type { InviteFields } from './fields';
import { isChanged, isOtherEvent, type Occasion, occasionOf } from './occasion';

/** Those that an invitation means, the surest first. */
const SUREST: readonly (readonly Occasion[])[] = [
  ['moved'],
  ['appointed'],
  // Many letters don't say that their time is the interview's.
  ['interview', 'unsaid'],
  ['test'],
];

interface Moment {
  occasion: Occasion;
  startMs: number;
  durationMin: number | undefined;
}

/** The interview's start and its length. Where the text leaves a doubt, there is no start. */
export function extractInviteWhen(text: string, nowMs: number, zone: string): InviteFields {
  const moments = isOtherEvent(text) ? [] : findMoments(text, zone);
  const ahead = moments.filter(({ startMs }) => startMs >= nowMs);
  // An interview that was held not long ago can still be noted.
  const held = moments.filter(
    ({ occasion, startMs }) =>
      occasion === 'appointed' && startMs > nowMs - RECENT_PAST_DAYS * DAY_MS,
  );
  const possible = ahead.length > 0 ? ahead : held;
  const [first, ...others] =
    (isChanged(text) ? SUREST.slice(0, 1) : SUREST)
      .map((occasions) => possible.filter(({ occasion }) => occasions.includes(occasion)))
      .find((some) => some.length > 0) ?? [];
  if (!first || others.some(({ startMs }) => startMs !== first.startMs)) return {};
  const length = first.durationMin ? { durationMin: first.durationMin } : {};
  return { startAt: new Date(first.startMs).toISOString(), ...length };
}

const DATE = /某日|20\d\d-\d\d-\d\d/g;
/** Between a day and its own time. */
const BESIDE = /^(?:[\s,():]|的|在|于|为|是|约|at|上午|下午|晚上)*$/i;
const DATE_BEHIND = /^[\s,(]*(?:on )?(20\d\d-\d\d-\d\d)/;

function findMoments(text: string, zone: string): Moment[] {
  const days = [...text.matchAll(DATE)].map(({ 0: date, index }) => ({
    date,
    index,
    end: index + date.length,
  }));
  return findTimes(text).flatMap((time) => {
    const before = days.findLast(({ end }) => end <= time.index);
    const isBeside = before && BESIDE.test(text.slice(before.end, time.index));
    const behind = isBeside ? undefined : DATE_BEHIND.exec(text.slice(time.end))?.[1];
    const date = behind ?? before?.date;
    const begins = beginningOf(time, behind ? '' : text.slice(before?.end ?? 0, time.index));
    if (!date || date === '某日' || begins === undefined) return [];
    const occasion = occasionOf(text, isBeside ? before.index : time.index, time.end);
    return [
      { occasion, startMs: instantOf(date, begins, zone), durationMin: lengthOf(time, begins) },
    ];
  });
}

function instantOf(date: string, minutes: number, zone: string): number {
  const [year = 0, month = 0, day = 0] = date.split('-').map(Number);
  const wallTime = { year, month, day, hour: Math.floor(minutes / 60), minute: minutes % 60 };
  return zonedWallTimeToInstant(wallTime, zone);
}
