/*
 * Turns what a model read from an invitation into fields of a round. The reply's `fields` value
 * goes through one schema that judges each field by itself, so a wrong `mode` costs only `mode`,
 * and what is left out simply has no key in the result.
 */
import * as v from 'valibot';
import { ifValid, instantText, wholeBetween } from '#shared/base/schemas';
import { isValidTimeZone } from '#shared/time/zones';
import { MEETING_PLATFORMS, ROUND_TEXT_MAX, SCHEDULE_LIMITS, SCHEDULE_MODES } from '../round';

const { minDurationMin, maxDurationMin, maxRoundsPerJob } = SCHEDULE_LIMITS;

/** What a model got wrong counts as not found. */
const ifGood = <Value>(schema: v.GenericSchema<unknown, Value>) => v.optional(ifValid(schema));
/**
 * Text longer than `max` is dropped whole, not cut; so is an empty string.
 */
const text = (max: number) => ifGood(v.pipe(v.string(), v.nonEmpty(), v.maxLength(max)));
const whole = (min: number, max: number) => ifGood(wholeBetween(min, max));

const FIELDS = v.object({
  company: ifGood(v.pipe(v.string(), v.nonEmpty())),
  startAt: ifGood(instantText),
  timeZone: ifGood(v.custom<string>(isValidTimeZone)),
  durationMin: whole(minDurationMin, maxDurationMin),
  roundLabel: text(ROUND_TEXT_MAX.roundLabel),
  roundNo: whole(1, maxRoundsPerJob),
  mode: ifGood(v.picklist(SCHEDULE_MODES)),
  address: text(ROUND_TEXT_MAX.address),
  platform: ifGood(v.picklist(MEETING_PLATFORMS)),
  meetingUrl: text(ROUND_TEXT_MAX.meetingUrl),
  meetingCode: text(ROUND_TEXT_MAX.meetingCode),
  passcode: text(ROUND_TEXT_MAX.passcode),
});

/** What was found in an invitation. */
export type InviteFields = v.InferOutput<typeof FIELDS>;

export interface InviteRequest {
  text: string;
  now: string;
  timeZone: string;
}

/** Holds only what a round can take, so that one finding can be laid over another. */
export function usableFields(found: unknown): InviteFields {
  // A key left as undefined would erase an earlier finding when spread: `{ ...{ roundNo: 2 }, ...{
  // roundNo: undefined } }` loses the 2.
  const fields = Object.entries(v.parse(FIELDS, found));
  return Object.fromEntries(fields.filter(([, value]) => value !== undefined));
}

/**
 * Throws if `data` or its `fields` is null, missing or a bare string.
 */
export function readInviteReply(data: unknown): InviteFields {
  return usableFields(v.parse(v.object({ fields: v.unknown() }), data).fields);
}
