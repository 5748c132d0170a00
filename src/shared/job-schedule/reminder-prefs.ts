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
