import { DAY_MS } from '#shared/time/local-time';
import { isChanged } from './change';
import { RECENT_PAST_DAYS } from './day';
import type { InviteFields } from './fields';
import { findMoments } from './moments';
import { isOtherEvent, type Occasion } from './occasion';

/** Those that an invitation means, the surest first. */
const SUREST: readonly (readonly Occasion[])[] = [
  ['moved'],
  ['appointed', 'labelled'],
  // Many letters don't say that their time is the interview's.
  ['interview', 'unsaid'],
  ['test'],
];

/** The interview's start and its length. Where the text leaves a doubt, there is no start. */
export function extractInviteWhen(text: string, nowMs: number, zone: string): InviteFields {
  const moments = isOtherEvent(text) ? [] : findMoments(text, zone);
  const ahead = moments.filter(({ startMs = nowMs }) => startMs >= nowMs);
  // An interview that was held not long ago can still be noted.
  const held = moments.filter(
    ({ occasion, startMs = 0 }) =>
      occasion === 'appointed' && startMs > nowMs - RECENT_PAST_DAYS * DAY_MS,
  );
  const possible = ahead.length > 0 ? ahead : held;
  const [first, ...others] =
    (isChanged(text) ? SUREST.slice(0, 1) : SUREST)
      .map((occasions) => possible.filter(({ occasion }) => occasions.includes(occasion)))
      .find((some) => some.length > 0) ?? [];
  if (!first?.startMs || others.some(({ startMs }) => startMs !== first.startMs)) return {};
  const length = first.durationMin ? { durationMin: first.durationMin } : {};
  return { startAt: new Date(first.startMs).toISOString(), ...length };
}
