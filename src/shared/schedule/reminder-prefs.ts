import { fieldsOf, isRecord } from '#shared/base/is-record';

/** When to remind of an interview round: so long before it, or at a time of that or the previous day. */
export type ReminderItem =
  { kind: 'before'; minutes: number } | { kind: 'at'; day: 'prev' | 'same'; time: string };

/** The `reminders` section of the preferences. */
export interface ReminderPrefs {
  enabled: boolean;
  /** Minutes before a round's start, the earliest reminder first. */
  defaultOffsets: number[];
  defaultItems?: ReminderItem[];
  macNotification: boolean;
  autoLaunchAsked: boolean;
}

/** A day ahead, an hour ahead, and a quarter of an hour ahead. */
const DEFAULT_REMINDER_OFFSETS: readonly number[] = [1440, 60, 15];

/** As many reminders as a round can have. */
export const MAX_REMINDER_OFFSETS = 5;

/** Two weeks. */
export const MAX_REMINDER_OFFSET_MIN = 20_160;

/** What a "before" item may say: from five minutes to a week. */
const ITEM_MINUTES = { min: 5, max: 10_080 };

export const CLOCK_TIME = /^([01]\d|2[0-3]):[0-5]\d$/;

export const DEFAULT_REMINDER_PREFS: Readonly<ReminderPrefs> = {
  enabled: true,
  defaultOffsets: [...DEFAULT_REMINDER_OFFSETS],
  macNotification: true,
  autoLaunchAsked: false,
};

export function normalizeOffsets(value: unknown): number[] {
  if (!Array.isArray(value)) return [...DEFAULT_REMINDER_OFFSETS];
  const offsets = value.filter((minutes) => isWhole(minutes, 0, MAX_REMINDER_OFFSET_MIN));
  return [...new Set(offsets)].sort((a, b) => b - a).slice(0, MAX_REMINDER_OFFSETS);
}

/** The usable items in their order; nothing when the value isn't a list at all. */
function normalizeReminderItems(value: unknown): ReminderItem[] | undefined {
  if (!Array.isArray(value)) return undefined;
  const items = new Map<string, ReminderItem>();
  for (const raw of value) {
    const item = readItem(raw);
    if (item && items.size < MAX_REMINDER_OFFSETS) items.set(JSON.stringify(item), item);
  }
  return [...items.values()];
}

/** The offsets that items stand for, for whoever only knows offsets. */
function offsetsOf(items: readonly ReminderItem[]): number[] {
  return normalizeOffsets(items.flatMap((item) => (item.kind === 'before' ? item.minutes : [])));
}

export function normalizeReminderPrefs(value: unknown): ReminderPrefs {
  const stored = fieldsOf(value);
  const items = normalizeReminderItems(stored.defaultItems);
  return {
    enabled: stored.enabled !== false,
    defaultOffsets: items ? offsetsOf(items) : normalizeOffsets(stored.defaultOffsets),
    ...(items && { defaultItems: items }),
    macNotification: stored.macNotification !== false,
    autoLaunchAsked: stored.autoLaunchAsked === true,
  };
}

export function mergeReminderPrefs(
  previous: ReminderPrefs,
  patch: Partial<ReminderPrefs>,
): ReminderPrefs {
  const { defaultItems, ...rest } = previous;
  // Offsets chosen on their own replace earlier items; items always bring their own offsets.
  const replaced = 'defaultOffsets' in patch && !('defaultItems' in patch);
  return normalizeReminderPrefs({ ...rest, ...(!replaced && { defaultItems }), ...patch });
}

/** What a round without reminders of its own gets. */
export function reminderDefaultsFor(prefs: ReminderPrefs): ReminderItem[] | number[] {
  return prefs.defaultItems ?? prefs.defaultOffsets;
}

/** One reminder more or less; nothing when it would be the last that goes. */
export function toggleOffset(offsets: readonly number[], minutes: number): number[] | undefined {
  const others = offsets.filter((offset) => offset !== minutes);
  const toggled = normalizeOffsets(offsets.includes(minutes) ? others : [...others, minutes]);
  return toggled.length > 0 ? toggled : undefined;
}

function readItem(value: unknown): ReminderItem | undefined {
  if (!isRecord(value)) return undefined;
  const { kind, minutes, day, time } = value;
  if (kind === 'before' && isWhole(minutes, ITEM_MINUTES.min, ITEM_MINUTES.max)) {
    return { kind, minutes };
  }
  if (kind !== 'at' || (day !== 'prev' && day !== 'same')) return undefined;
  return typeof time === 'string' && CLOCK_TIME.test(time) ? { kind, day, time } : undefined;
}

function isWhole(value: unknown, min: number, max: number): value is number {
  return Number.isInteger(value) && (value as number) >= min && (value as number) <= max;
}
