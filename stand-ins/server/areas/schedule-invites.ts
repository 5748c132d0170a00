/*
 * Turns the text of an interview invitation into the fields of a round, as often a day as the
 * limit allows. Uses are counted in the world under account and day. The text is first stripped of
 * phone numbers and e-mail addresses and put into a form that the shared parser understands.
 */
import * as v from 'valibot';
import type { InviteFields } from '#shared/schedule/invite/fields';
import { parseInviteText } from '#shared/schedule/invite/parse';
import { SCHEDULE_LIMITS } from '#shared/schedule/round';
import { dayKey } from '#shared/time/local-time';
import { read } from '../body';
import type { Caller } from '../people/sessions';
import { Refusal } from '../routes';
import type { World } from '../world';
import { jobModel } from './jobs-model';

const INVITATION = v.strictObject({
  text: v.pipe(v.string(), v.nonEmpty(), v.maxLength(SCHEDULE_LIMITS.inviteTextMaxChars)),
  now: v.pipe(v.string(), v.isoTimestamp()),
  timeZone: v.string(),
});

const CONTACTS = /(?<!\d)1[3-9]\d{9}(?!\d)|[\w.+-]+@[\w.-]+/g;

/** What a model reads and fixed rules don't: "我是星河的 HR", and a day written as "10/21". */
const INTRODUCTION = /(?:我是|这里是|来自)\s*([^\s,，。的]{2,20})/;
/**
 * The digits and signs ruled out on both sides keep it off longer dates: "10/21" becomes "10月21日",
 * while "2026/10/21" stays.
 */
const SHORT_DATE = /(?<![\d/.])(\d{1,2})[/.](\d{1,2})(?![\d/.])/;

export function parsesLeftToday(world: World, caller: Caller): number {
  return SCHEDULE_LIMITS.dailyParseLimit - (world.inviteParses.get(dayOf(world, caller)) ?? 0);
}

export async function parseInvitation(
  world: World,
  caller: Caller,
  body: unknown,
): Promise<{ fields: InviteFields }> {
  const { text, now, timeZone } = read(INVITATION, body);
  if (parsesLeftToday(world, caller) <= 0) throw new Refusal(429, '今天的智能识别次数已用完');
  const day = dayOf(world, caller);
  // Counted before the wait, so that requests sent at the same time can't share the last use.
  world.inviteParses.set(day, (world.inviteParses.get(day) ?? 0) + 1);
  await jobModel(world.clock, () => true).think();

  const plain = text.replace(CONTACTS, '').replace(SHORT_DATE, '$1月$2日');
  const companies = INTRODUCTION.exec(plain)?.slice(1) ?? [];
  return { fields: parseInviteText(plain, { nowMs: Date.parse(now), timeZone, companies }) };
}

/**
 * A new day makes a new key, so the count starts again without being reset.
 */
function dayOf({ clock }: World, { profile }: Caller): string {
  return `${profile.id} ${dayKey(clock.now())}`;
}
