import { DAY_MS } from '#shared/time/local-time';
import { RECENT_PAST_DAYS } from './day';
import type { InviteFields } from './fields';
import { LINK } from './meeting';
import { findMoments, type Moment } from './moments';
import { isCalledOff, isOtherEvent } from './role';
import { withFullRanges } from './time';
import { HOME_OFFSET, hasUnreadZone, ZONE_OFFSET } from './zone';

/** "时长45分钟", "面试约1小时"; but not "步行约5分钟", "提前约10分钟" or "预计2小时内". */
const STATED_LENGTH =
  /(?:时长|(?<=^|全程|[\s,。;:(面试间续时长共议])(?:预计(?:大?约)?|大?约))\s*:?\s*(\d{1,3}(?:\.\d)?)\s*(分钟|min|小时|h)(?!.{0,2}(?:[后内前到]|步行|[车路]程))/i;

/** Many letters don't say that their time is the interview's, so that one which does isn't surer. */
const isForInterview = ({ role }: Moment): boolean => role === 'interview' || role === 'plain';

/** Those that an invitation means, the surest first. */
const PREFERRED: readonly ((moment: Moment) => boolean)[] = [
  ({ role }) => role === 'new',
  (moment) => moment.isLabelled && isForInterview(moment),
  isForInterview,
  ({ role }) => role === 'test',
];

/** The interview's start and its length. Where the text leaves a doubt, there is no start. */
export function extractInviteWhen(invitation: string, nowMs: number, zone: string): InviteFields {
  const stated = { durationMin: statedLength(invitation) };
  if (hasUnreadZone(invitation) || isOtherEvent(invitation)) return stated;
  // Links and offsets hold figures that look like dates and times.
  const noise = [LINK, ZONE_OFFSET, HOME_OFFSET];
  const text = withFullRanges(noise.reduce((rest, one) => rest.replace(one, ' '), invitation));
  const wanted = isCalledOff(text) ? PREFERRED.slice(0, 1) : PREFERRED;
  const interview = interviewAmong(findMoments(text, nowMs, zone), wanted, nowMs);
  if (interview?.startMs === undefined) return stated;
  return {
    startAt: new Date(interview.startMs).toISOString(),
    durationMin: interview.durationMin ?? stated.durationMin,
  };
}

/** Among the first of these kinds that occurs; nothing where several could be meant. */
function interviewAmong(
  moments: readonly Moment[],
  wanted: typeof PREFERRED,
  nowMs: number,
): Moment | undefined {
  // "周三2点我有课" also answers the invitation that is quoted below it.
  const refused = moments.filter(({ role }) => role === 'refused').map(({ startMs }) => startMs);
  const possible = moments.filter(
    (moment) =>
      wanted.some((isWanted) => isWanted(moment)) &&
      (moment.role === 'new' || !moment.startMs || !refused.includes(moment.startMs)),
  );
  const ahead = possible.filter(({ startMs = nowMs }) => startMs >= nowMs);
  // An interview that was held not long ago can still be noted.
  const held = possible.filter(
    ({ role, isDated, startMs = 0 }) =>
      role === 'interview' && isDated && startMs > nowMs - RECENT_PAST_DAYS * DAY_MS,
  );
  const mentioned = ahead.length > 0 ? ahead : held;
  const newestMail = Math.min(...mentioned.map(({ mail }) => mail));
  const meant = mentioned.filter(({ mail }) => mail === newestMail);
  const [first, ...others] =
    wanted.map((isWanted) => meant.filter(isWanted)).find((some) => some[0]) ?? [];
  return others.every(({ startMs }) => startMs === first?.startMs) ? first : undefined;
}

function statedLength(text: string): number | undefined {
  const [, amount, unit = ''] = STATED_LENGTH.exec(text) ?? [];
  return amount ? Math.round(Number(amount) * (/小时|h/i.test(unit) ? 60 : 1)) : undefined;
}
