/** Times as the calendar and the clock of this computer show them. */

export const MINUTE_MS = 60_000;
export const HOUR_MS = 3_600_000;
export const DAY_MS = 86_400_000;

export type Moment = Date | number | string;

/** "09:05" */
export function clockText(at: Moment): string {
  const time = new Date(at);
  return `${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`;
}

/** "03-31" */
export function monthDay(at: Moment): string {
  const day = new Date(at);
  return `${twoDigits(day.getMonth() + 1)}-${twoDigits(day.getDate())}`;
}

/** "2026/3/31"; empty for what is no date, as with an interview that never began. */
export function shortDate(at: Moment | null): string {
  const day = new Date(at ?? '');
  return Number.isNaN(day.getTime()) ? '' : day.toLocaleDateString('zh-CN');
}

/** How many midnights lie between two moments; negative when `to` is the earlier one. */
export function calendarDaysBetween(from: Moment, to: Moment): number {
  // Rounded, since a day with a change of the clocks has another length.
  return Math.round((startOfDay(to) - startOfDay(from)) / DAY_MS);
}

export function startOfDay(at: Moment): number {
  return new Date(at).setHours(0, 0, 0, 0);
}

export function twoDigits(value: number): string {
  return String(value).padStart(2, '0');
}

/** "2026-03-31" */
export function dayKey(at: Moment): string {
  return `${new Date(at).getFullYear()}-${monthDay(at)}`;
}

export function sameDay(one: Moment, other: Moment): boolean {
  return startOfDay(one) === startOfDay(other);
}

/** The same time on the clock, so many days later. */
export function addDays(at: Moment, days: number): number {
  const day = new Date(at);
  return day.setDate(day.getDate() + days);
}

/** A week begins on Monday. */
export function startOfWeek(at: Moment): number {
  return startOfDay(addDays(at, -((new Date(at).getDay() + 6) % 7)));
}

/** The first day of this month, or of the one so many later. */
export function startOfMonth(at: Moment, monthsLater = 0): number {
  const day = new Date(at);
  return new Date(day.getFullYear(), day.getMonth() + monthsLater).getTime();
}

/** "2026-03-31T09:05" */
export function toLocalInput(at: Moment): string {
  return `${dayKey(at)}T${clockText(at)}`;
}
