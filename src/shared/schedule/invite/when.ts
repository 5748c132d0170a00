import { DAY_MS } from '#shared/time/local-time';
import { changeEndIn } from './change';
import { RECENT_PAST_DAYS } from './day';
import type { InviteFields } from './fields';
import { findMoments, type Moment } from './moments';
import { isOtherEvent, type Occasion } from './occasion';

/** Those that an invitation means, the surest first. */
const SUREST: readonly (readonly Occasion[])[] = [
  ['moved'],
  ['appointed', 'labelled'],
  // Many letters don't say that their time is the interview's.
  ['interview', 'offered', 'unsaid'],
  ['test'],
  ['beside'],
];

/** The interview's start and its length. Where the text leaves a doubt, there is no start. */
export function extractInviteWhen(text: string, nowMs: number, zone: string): InviteFields {
  const moments = isOtherEvent(text) ? [] : findMoments(text, zone);
  if (moments.some(({ occasion }) => occasion === 'open')) return {};
  const ahead = moments.filter(({ startMs = nowMs }) => startMs >= nowMs);
  // An interview that was held not long ago can still be noted.
  const held = moments.filter(
    ({ occasion, startMs = 0 }) =>
      occasion === 'appointed' && startMs > nowMs - RECENT_PAST_DAYS * DAY_MS,
  );
  const possible = notCalledOff(ahead.length > 0 ? ahead : held, moments, changeEndIn(text));
  const [first, ...others] =
    SUREST.map((occasions) => possible.filter(({ occasion }) => occasions.includes(occasion))).find(
      (some) => some.length > 0,
    ) ?? [];
  if (!first?.startMs || others.some(({ startMs }) => startMs !== first.startMs)) return {};
  const length = first.durationMin ? { durationMin: first.durationMin } : {};
  return { startAt: new Date(first.startMs).toISOString(), ...length };
}

/**
 * After a change only a new time counts: one that is called so or offered, or a label below a change that
 * names the old one: "您周三14:00的面试取消。\n面试时间：周四15:00".
 */
function notCalledOff(possible: Moment[], all: readonly Moment[], changeEnd: number): Moment[] {
  if (changeEnd === 0) return possible;
  const old = all.filter(
    ({ occasion, end }) => end <= changeEnd && (occasion === 'old' || occasion === 'interview'),
  );
  return possible.filter(({ occasion, end, startMs }) => {
    const isLabelled = occasion === 'appointed' || occasion === 'labelled';
    const isOther = old.every((one) => one.startMs && one.startMs !== startMs);
    const isNew = occasion === 'offered' || (isLabelled && old.length > 0);
    return occasion === 'moved' || (isNew && end > changeEnd && isOther);
  });
}
