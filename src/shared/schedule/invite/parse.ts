import { HOME_TIME_ZONE, isValidTimeZone } from '#shared/time/zones';
import { SCHEDULE_LIMITS } from '../round';
import { companyFromInviteText } from './company';
import { withDates } from './dates';
import { type InviteFields, usableFields } from './fields';
import { whatHolds } from './holds';
import { statedLength } from './length';
import { newestMail } from './mail';
import { LINK, parseMeetingInfo } from './meeting';
import { modeFromInviteText } from './mode';
import { roundFromInviteText } from './round';
import { inOneSpelling } from './spelling';
import { extractInviteWhen } from './when';
import { hasForeignClock, hasUnreadOffset, ZONE_OFFSET, zoneFromInviteText } from './zone';

interface InviteContext {
  nowMs: number;
  /** For times that the text gives without a zone. */
  timeZone: string;
  /** The companies of the jobs that the user has saved. */
  companies: readonly string[];
}

/** Reads an invitation by fixed rules, on this computer. What it can't read is just not found. */
export function parseInviteText(invitation: string, context: InviteContext): InviteFields {
  const text = invitation.slice(0, SCHEDULE_LIMITS.inviteTextMaxChars).normalize('NFKC');
  const meeting = parseMeetingInfo(text);
  const namedZone = zoneFromInviteText(text);
  const zone = namedZone ?? (isValidTimeZone(context.timeZone) ? context.timeZone : HOME_TIME_ZONE);
  // Links and offsets hold figures that look like days and times.
  const words = text.replace(LINK, ' * ').replace(ZONE_OFFSET, ' ');
  const letter = whatHolds(withDates(newestMail(inOneSpelling(words)), context.nowMs, zone));
  const isElsewhere = hasUnreadOffset(text) || hasForeignClock(letter);
  const when = isElsewhere ? {} : extractInviteWhen(letter, context.nowMs, zone);
  const held = modeFromInviteText(letter, meeting);
  // Beside a call or a visit, a recruiting site's page only tells the details.
  const isOnline = meeting.platform || !held.mode || held.mode === 'VIDEO';
  return usableFields({
    ...(isOnline && meeting),
    durationMin: statedLength(letter),
    ...when,
    timeZone: when.startAt ? zone : namedZone,
    ...roundFromInviteText(letter),
    ...held,
    company: companyFromInviteText(text, context.companies),
  });
}
