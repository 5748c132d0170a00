/*
 * Checks how stored reminder preferences are repaired and how a patch is merged into them. The
 * thread through the cases is that items, once present, determine the offsets.
 */
import { expect, test } from 'vitest';
import {
  DEFAULT_REMINDER_PREFS,
  mergeReminderPrefs,
  normalizeReminderPrefs,
  type ReminderItem,
} from './reminder-prefs';

const dayBefore: ReminderItem = { kind: 'at', day: 'prev', time: '20:00' };
const hourBefore: ReminderItem = { kind: 'before', minutes: 60 };

test('offsets are whole, distinct, and at most five, the earliest reminder first', () => {
  // 20_161 is one over the limit; -5, 30.5 and the string '30' go as well. Seven distinct values
  // remain, and the cut to five drops the smallest, 5 and 0.
  const defaultOffsets = [15, 60, 15, -5, 30.5, 20_161, '30', 1440, 0, 10, 5, 2880];
  expect(normalizeReminderPrefs({ defaultOffsets }).defaultOffsets).toEqual([
    2880, 1440, 60, 15, 10,
  ]);
});

// An empty list is a valid choice of no reminders and stays empty; only a value that isn't a list
// brings the defaults back.
test.each([
  [undefined, DEFAULT_REMINDER_PREFS],
  [{ defaultOffsets: 'none', autoLaunchAsked: 'true' }, DEFAULT_REMINDER_PREFS],
  [{ defaultOffsets: [] }, { ...DEFAULT_REMINDER_PREFS, defaultOffsets: [] }],
  [{ defaultItems: [] }, { ...DEFAULT_REMINDER_PREFS, defaultOffsets: [], defaultItems: [] }],
])('%j is repaired', (stored, prefs) => {
  expect(normalizeReminderPrefs(stored)).toEqual(prefs);
});

test('items bring their own offsets, and the unusable ones go', () => {
  // The extra `note` is stripped on reading, so the second entry equals the first and collapses
  // into it. "24:00" is no clock time, and 3 minutes is below the minimum of 5.
  const defaultItems = [
    hourBefore,
    { ...hourBefore, note: 'again' },
    dayBefore,
    { kind: 'at', day: 'same', time: '24:00' },
    { kind: 'before', minutes: 3 },
  ];
  const { defaultItems: items, defaultOffsets } = normalizeReminderPrefs({
    defaultItems,
    defaultOffsets: [15],
  });
  expect({ items, defaultOffsets }).toEqual({
    items: [hourBefore, dayBefore],
    defaultOffsets: [60],
  });
});

test('whoever chooses plain offsets gives up the items, and the other way round', () => {
  const withItems = mergeReminderPrefs(DEFAULT_REMINDER_PREFS, {
    defaultItems: [hourBefore],
    defaultOffsets: [5],
  });
  expect(withItems).toMatchObject({ defaultItems: [hourBefore], defaultOffsets: [60] });

  // A patch that names neither list keeps the items.
  const untouched = mergeReminderPrefs(withItems, { enabled: false });
  expect(untouched).toEqual({ ...withItems, enabled: false });

  const plain = mergeReminderPrefs(withItems, { defaultOffsets: [30] });
  expect(plain).toEqual({ ...DEFAULT_REMINDER_PREFS, defaultOffsets: [30] });
});
