import { HOME_TIME_ZONE, isValidTimeZone } from '#shared/time/zones';
import { SCHEDULE_LIMITS } from '../round';
import { companyFromInviteText } from './company';
import { type InviteFields, usableFields } from './fields';
import { modeFromInviteText, parseMeetingInfo } from './meeting';
import { roundFromInviteText } from './round';
import { extractInviteWhen } from './when';
import { zoneFromInviteText } from './zone';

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
  const when = extractInviteWhen(text, context.nowMs, zone);
  return usableFields({
    ...meeting,
    ...when,
    timeZone: when.startAt ? zone : namedZone,
    ...roundFromInviteText(text),
    ...modeFromInviteText(text, meeting.platform),
    company: companyFromInviteText(text, context.companies),
  });
}
