import { HOME_TIME_ZONE, isValidTimeZone, zonedParts } from '#shared/time/zones';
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
import { HOME_OFFSET, hasUnreadZone, ZONE_OFFSET, zoneFromInviteText } from './zone';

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
  // Links and offsets hold figures that look like dates and times.
  const plain = [LINK, ZONE_OFFSET, HOME_OFFSET].reduce(
    (rest, one) => rest.replace(one, ' '),
    text,
  );
  const { year, month, day, hour, minute } = zonedParts(context.nowMs, zone);
  const letter = whatHolds(
    withDates(newestMail(inOneSpelling(plain)), Date.UTC(year, month - 1, day, hour, minute)),
  );
  const when = hasUnreadZone(text) ? {} : extractInviteWhen(letter, context.nowMs, zone);
  return usableFields({
    ...meeting,
    durationMin: statedLength(letter),
    ...when,
    timeZone: when.startAt ? zone : namedZone,
    ...roundFromInviteText(letter),
    ...modeFromInviteText(letter, meeting.platform),
    company: companyFromInviteText(text, context.companies),
  });
}
