/** Times as the calendar and the clock of this computer show them. */

const DAY_MS = 86_400_000;

type Moment = Date | number | string;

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

/** How many midnights lie between two moments; negative when `to` is the earlier one. */
export function calendarDaysBetween(from: Moment, to: Moment): number {
  // Rounded, since a day with a change of the clocks has another length.
  return Math.round((midnight(to) - midnight(from)) / DAY_MS);
}

function midnight(at: Moment): number {
  return new Date(at).setHours(0, 0, 0, 0);
}

function twoDigits(value: number): string {
  return String(value).padStart(2, '0');
}
