/** Times and days as a server writes them. */

const TIMESTAMP = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/;

export function isTimestamp(time: string): boolean {
  return TIMESTAMP.test(time) && !Number.isNaN(Date.parse(time));
}

/** "2025-03-31", and a day that exists. */
export function calendarDate(value: unknown): value is string {
  return typeof value === 'string' && isCanonicalTime(`${value}T00:00:00.000Z`);
}

/** Stricter than a timestamp, which may name 30 February or the hour 24. */
export function isCanonicalTime(time: string): boolean {
  return isTimestamp(time) && new Date(time).toISOString() === time;
}
