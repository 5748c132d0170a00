/*
 * Pins conversions between instants and wall times in named zones, and which values pass as zone
 * names.
 */
import { expect, test } from 'vitest';
import { isValidTimeZone, zonedParts, zonedWallTimeToInstant } from './zones';

test('midnight is hour 0 of the new day', () => {
  expect(zonedParts(Date.parse('2026-10-20T16:00Z'), 'Asia/Shanghai')).toEqual({
    year: 2026,
    month: 10,
    day: 21,
    hour: 0,
    minute: 0,
    weekday: 3,
  });
});

// Hour 4 takes two corrections: 04:00Z reads as 23:00 the day before, 09:00Z as 05:00, and 08:00Z
// fits.
test.each([
  [1, '2026-03-08T06:00:00.000Z'],
  [4, '2026-03-08T08:00:00.000Z'],
])('%i o’clock on the day that New York’s clocks go forward', (hour, instant) => {
  const wanted = { year: 2026, month: 3, day: 8, hour, minute: 0 };
  expect(zonedWallTimeToInstant(wanted, 'America/New_York')).toBe(Date.parse(instant));
});

test('only what the system knows is a zone', () => {
  expect(['UTC', '', 'Mars/Olympus', 8].map(isValidTimeZone)).toEqual([true, false, false, false]);
});
