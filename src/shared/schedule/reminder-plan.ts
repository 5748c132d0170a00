/*
 * Turns booked rounds into a flat, time-ordered list of reminder instants. For each round,
 * reminderInstantsFor picks one source of reminders and yields epoch milliseconds, and
 * buildReminderPlan then drops stale or unusable instants and writes the rest as rows. An instant
 * that can't be computed travels as NaN until a comparison filters it out.
 */
import { addDays, MINUTE_MS } from '#shared/time/local-time';
import {
  CLOCK_TIME,
  MAX_REMINDER_OFFSETS,
  normalizeOffsets,
  type ReminderItem,
} from './reminder-prefs';
import { type Round, startMs } from './round';

/** A reminder that is no later than this is still worth a card. */
export const FRESH_WINDOW_MS = 5 * MINUTE_MS;

type ClockReminder = Extract<ReminderItem, { kind: 'at' }>;

const ALL_DAY_REMINDER_DEFAULT: ClockReminder = { kind: 'at', day: 'prev', time: '20:00' };

export interface ReminderPlanEntry {
  scheduleId: string;
  fireAt: string;
  offsetMin: number;
  /** The round's start as the plan saw it. */
  startAt: string;
}

type Defaults = readonly ReminderItem[] | readonly number[];

/** Every reminder of the booked rounds that is yet to come or was only just missed, in their order. */
export function buildReminderPlan(
  rounds: readonly Round[],
  defaults: Defaults,
  nowMs: number,
): ReminderPlanEntry[] {
  // NaN fails the freshness comparison, so it never reaches toISOString, which would throw. The
  // Set merges reminders that meet: for a round at 20:00, 1440 minutes before and "prev 20:00"
  // give one row.
  return rounds
    .filter((round) => round.status === 'SCHEDULED' && Number.isFinite(startMs(round)))
    .flatMap((round) =>
      [...new Set(reminderInstantsFor(round, defaults))]
        .filter((fireMs) => fireMs > nowMs - FRESH_WINDOW_MS)
        .map((fireMs) => ({
          scheduleId: round.id,
          fireAt: new Date(fireMs).toISOString(),
          offsetMin: Math.round((startMs(round) - fireMs) / MINUTE_MS),
          startAt: new Date(round.startAt).toISOString(),
        })),
    )
    .sort((a, b) => a.fireAt.localeCompare(b.fireAt) || a.scheduleId.localeCompare(b.scheduleId));
}

/** The reminders of a round, in minutes before its start. */
export function offsetsOf(
  { reminderOffsets }: Pick<Round, 'reminderOffsets'>,
  defaults: readonly number[],
): number[] {
  return normalizeOffsets(reminderOffsets.length > 0 ? reminderOffsets : defaults);
}

/** One that can't be worked out is not a number. */
function reminderInstantsFor(round: Round, defaults: Defaults): number[] {
  const { reminder, reminderOffsets, allDay, startDate } = round;
  if (reminder?.mode === 'off') return [];
  const ownItems = reminder?.mode === 'custom' ? reminder.items : undefined;
  // An all-day round has no hour to count back from, so only the first "at" item of its own
  // counts. A custom list without one means no reminder, and the passed defaults aren't consulted.
  if (allDay && startDate) {
    const item = ownItems ? ownItems.find((one) => one.kind === 'at') : ALL_DAY_REMINDER_DEFAULT;
    return item ? [clockInstant(item, Date.parse(`${startDate}T00:00`))] : [];
  }

  const beginsMs = startMs(round);
  const before = (minutes: number): number => beginsMs - minutes * MINUTE_MS;
  // A "same" day item can fall after the start, as 12:00 does for a round at 10:00, and is
  // dropped.
  const ofItems = (items: readonly ReminderItem[]): number[] =>
    items
      .map((item) => (item.kind === 'before' ? before(item.minutes) : clockInstant(item, beginsMs)))
      .filter((fireMs) => fireMs < beginsMs);

  if (ownItems) return ofItems(ownItems);
  // The round's plain offsets count only while it has no `reminder` setting at all.
  if (!reminder && reminderOffsets.length > 0) return normalizeOffsets(reminderOffsets).map(before);
  return areItems(defaults)
    ? ofItems(defaults.slice(0, MAX_REMINDER_OFFSETS))
    : normalizeOffsets(defaults).map(before);
}

/**
 * Hours are set in the system's local time.
 */
function clockInstant({ day, time }: ClockReminder, dayMs: number): number {
  if (!CLOCK_TIME.test(time)) return Number.NaN;
  const date = new Date(addDays(dayMs, day === 'prev' ? -1 : 0));
  return date.setHours(Number(time.slice(0, 2)), Number(time.slice(3)), 0, 0);
}

/**
 * An empty list counts as offsets, which normalizeOffsets leaves empty, so no reminder results.
 */
function areItems(defaults: Defaults): defaults is readonly ReminderItem[] {
  return typeof defaults[0] === 'object';
}
