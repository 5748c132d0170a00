import * as v from 'valibot';
import { instantText } from '#shared/base/schemas';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { DAY_MS } from '#shared/time/local-time';
import { safeMeetingUrl } from './meeting-url';
import { buildReminderPlan, type ReminderPlanEntry } from './reminder-plan';
import { normalizeReminderPrefs, type ReminderPrefs, reminderDefaultsFor } from './reminder-prefs';
import {
  type ChecklistItem,
  isOver,
  type JobScheduleDetail,
  PLATFORM_LABELS,
  type Round,
  SCHEDULE_LIMITS,
  startMs,
} from './round';
import { MODE_WORDS, roundTitle } from './round-names';

const REMINDER_CACHE_DAYS = 30;

/** What the pages send at most, and what the core takes. */
const SENT_ROUNDS_MAX = 60;
const KEPT = { entries: 200, plan: 1000, id: 64, status: 20, line: 120 };

const PLACE_MAX = 24;
const PREP_LINE_MAX = 60;

/** One round, with its texts ready to be shown. */
export interface ReminderEntry {
  id: string;
  jobTargetId: string;
  startAt: string;
  durationMin: number;
  status: string;
  allDay?: true;
  title: string;
  modeLine: string;
  prepLine: string | null;
  meetingUrl: string | null;
}

/** All that the core knows of the schedule: it never asks the server for it. */
export interface ReminderSnapshot {
  ownerId: string;
  syncedAt: string;
  entries: ReminderEntry[];
  plan: ReminderPlanEntry[];
  prefs: ReminderPrefs;
}

const wholeNumber = v.pipe(v.number(), v.integer());
const cutTo = (max: number) =>
  v.pipe(
    v.string(),
    v.transform((text) => text.slice(0, max)),
  );

/**
 * Takes the first `max` elements of a list, and leaves out those that can't be read. Anything else
 * than a list counts as an empty one.
 */
export function readableOf<Item>(item: v.GenericSchema<unknown, Item>, max: number) {
  const read = (list: unknown[]): Item[] =>
    list.slice(0, max).flatMap((one) => {
      const { success, output } = v.safeParse(item, one);
      return success ? [output] : [];
    });
  return v.fallback(v.pipe(v.array(v.unknown()), v.transform(read)), () => []);
}

const ENTRY = v.pipe(
  v.object({
    id: cutTo(KEPT.id),
    jobTargetId: v.fallback(cutTo(KEPT.id), ''),
    startAt: instantText,
    durationMin: v.fallback(wholeNumber, SCHEDULE_LIMITS.defaultDurationMin),
    status: v.fallback(v.pipe(cutTo(KEPT.status), v.nonEmpty()), 'SCHEDULED'),
    allDay: v.optional(v.unknown()),
    title: v.fallback(cutTo(KEPT.line), ''),
    modeLine: v.fallback(cutTo(KEPT.line), ''),
    prepLine: v.fallback(v.nullable(cutTo(KEPT.line)), null),
    meetingUrl: v.optional(v.unknown()),
  }),
  v.transform(
    ({ allDay, meetingUrl, ...entry }): ReminderEntry => ({
      ...entry,
      ...(allDay === true && { allDay }),
      meetingUrl: safeMeetingUrl(meetingUrl),
    }),
  ),
);

const PLAN_ROW = v.object({
  scheduleId: v.string(),
  fireAt: instantText,
  offsetMin: wholeNumber,
  startAt: instantText,
});

const SNAPSHOT = v.object({
  ownerId: v.pipe(cutTo(KEPT.id), v.nonEmpty()),
  syncedAt: v.fallback(instantText, ''),
  entries: readableOf(ENTRY, KEPT.entries),
  plan: readableOf(PLAN_ROW, KEPT.plan),
  prefs: v.optional(v.unknown()),
});

/** The rounds of a list that go into a snapshot. */
export function remindableRounds(rounds: readonly Round[], nowMs: number): Round[] {
  return rounds.filter((round) => stillRelevant(round, nowMs)).slice(0, SENT_ROUNDS_MAX);
}

/** A round whose detail is missing is reminded of all the same, with less to say. */
export function buildSnapshot(
  ownerId: string,
  rounds: readonly Round[],
  details: ReadonlyMap<string, JobScheduleDetail>,
  prefs: ReminderPrefs,
  nowMs: number,
): ReminderSnapshot {
  return {
    ownerId,
    syncedAt: new Date(nowMs).toISOString(),
    entries: rounds.map((round) => entryOf(round, details.get(round.id))),
    plan: buildReminderPlan(rounds, reminderDefaultsFor(prefs), nowMs),
    prefs,
  };
}

/** What a page or the cache file says. Without an owner it is nothing; bad rows go one by one. */
export function sanitizeSnapshot(value: unknown, nowMs: number): ReminderSnapshot | undefined {
  const { success, output } = v.safeParse(SNAPSHOT, value);
  if (!success) return undefined;
  const ids = new Set(output.entries.map(({ id }) => id));
  return {
    ...output,
    syncedAt: output.syncedAt || new Date(nowMs).toISOString(),
    plan: output.plan.filter(({ scheduleId }) => ids.has(scheduleId)),
    prefs: normalizeReminderPrefs(output.prefs),
  };
}

function stillRelevant(round: Round, nowMs: number): boolean {
  const isNear = startMs(round) <= nowMs + REMINDER_CACHE_DAYS * DAY_MS;
  return round.status === 'SCHEDULED' && !isOver(round, nowMs) && isNear;
}

function entryOf(round: Round, detail: JobScheduleDetail | undefined): ReminderEntry {
  const { id, jobTargetId, startAt, durationMin, status, allDay } = round;
  return {
    id,
    jobTargetId,
    startAt,
    durationMin,
    status,
    ...(allDay && { allDay }),
    title: roundTitle(round),
    modeLine: modeLine(round, detail),
    prepLine: prepLine((detail ?? round).checklist),
    meetingUrl: round.mode === 'ONSITE' ? null : safeMeetingUrl(detail?.meeting?.url),
  };
}

/** "视频 · 腾讯会议 518306274"; of an address only its beginning, since others may see the card. */
function modeLine({ mode, platform }: Round, detail: JobScheduleDetail | undefined): string {
  const place = detail?.address?.trim().split(/\s/)[0]?.slice(0, PLACE_MAX);
  const meeting =
    platform && joinPresent([PLATFORM_LABELS[platform], detail?.meeting?.code?.trim()], ' ');
  return joinPresent([mode && MODE_WORDS[mode], mode === 'ONSITE' ? place : meeting]);
}

function prepLine(checklist: readonly ChecklistItem[]): string | null {
  if (checklist.length === 0) return null;
  const open = checklist.filter(({ done }) => !done);
  const [first] = open;
  if (!first) return t('schedule.reminder.prepDone');
  const line = t('schedule.reminder.prepLeft', { n: open.length, text: first.text });
  return line.slice(0, PREP_LINE_MAX);
}
