/** Times as the clocks of another place show them. */

import { type Moment, twoDigits } from './local-time';

/** Where most of our users are. */
export const HOME_TIME_ZONE = 'Asia/Shanghai';

const ZONE_ID_MAX = 64;
const WEEKDAY_NAMES = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];

/** The month counts from 1. */
export interface CalendarDate {
  year: number;
  month: number;
  day: number;
}

interface WallTime extends CalendarDate {
  hour: number;
  minute: number;
}

export function localTimeZone(): string {
  try {
    return new Intl.DateTimeFormat().resolvedOptions().timeZone || HOME_TIME_ZONE;
  } catch {
    return HOME_TIME_ZONE;
  }
}

export function isValidTimeZone(zone: unknown): zone is string {
  if (typeof zone !== 'string' || zone === '' || zone.length > ZONE_ID_MAX) return false;
  try {
    clockOf(zone);
    return true;
  } catch {
    return false;
  }
}

/** The server may name a zone that this computer has never heard of. */
export function knownTimeZone(zone: string): string {
  return isValidTimeZone(zone) ? zone : localTimeZone();
}

/** "GMT+9" for "Etc/GMT-9": only the names of these zones count westwards. */
export function readableZone(zone: string): string {
  return zone.replace(/^Etc\/GMT([+-])/, (_, sign) => (sign === '+' ? 'GMT-' : 'GMT+'));
}

/** The weekday counts from Sunday, 0. */
export function zonedParts(atMs: number, zone: string): WallTime & { weekday: number } {
  const parts = clockOf(zone).formatToParts(atMs);
  const read = (type: string): string => parts.find((part) => part.type === type)?.value ?? '';
  return {
    year: Number(read('year')),
    month: Number(read('month')),
    day: Number(read('day')),
    hour: Number(read('hour')),
    minute: Number(read('minute')),
    weekday: Math.max(0, WEEKDAY_NAMES.indexOf(read('weekday'))),
  };
}

/** A time that a change of the clocks skips or repeats gives an instant beside it. */
export function zonedWallTimeToInstant(wanted: WallTime, zone: string): number {
  let guessMs = asUtc(wanted);
  for (let round = 0; round < 3; round++) {
    const offByMs = asUtc(wanted) - asUtc(zonedParts(guessMs, zone));
    if (offByMs === 0) break;
    guessMs += offByMs;
  }
  return guessMs;
}

/** "2026-03-31T09:05" */
export function toZonedInput(at: Moment, zone: string): string {
  const { year, month, day, hour, minute } = zonedParts(new Date(at).getTime(), zone);
  const date = [year, twoDigits(month), twoDigits(day)].join('-');
  return `${date}T${twoDigits(hour)}:${twoDigits(minute)}`;
}

/** "09:05" */
export function zonedClockText(at: Moment, zone: string): string {
  return toZonedInput(at, zone).slice(-'09:05'.length);
}

function asUtc({ year, month, day, hour, minute }: WallTime): number {
  return Date.UTC(year, month - 1, day, hour, minute);
}

function clockOf(timeZone: string): Intl.DateTimeFormat {
  return new Intl.DateTimeFormat('en-US', {
    timeZone,
    hourCycle: 'h23',
    weekday: 'short',
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    hour: 'numeric',
    minute: 'numeric',
  });
}
