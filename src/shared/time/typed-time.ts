import { isCanonicalTime } from './timestamp';
import { zonedWallTimeToInstant } from './zones';

const DAY = String.raw`(?<year>\d{4})-(?<month>\d{1,2})-(?<day>\d{1,2})`;
const CLOCK = String.raw`(?<hour>\d{1,2}):(?<minute>\d{2})`;

const FORMS = {
  date: new RegExp(`^${DAY}$`),
  dateTime: new RegExp(`^${DAY}[ T]+${CLOCK}$`),
  time: new RegExp(`^${CLOCK}$`),
};

export type TypedTimeKind = keyof typeof FORMS;

/**
 * What a person means who types "2026/1/5 9：30": "2026-01-05 09:30". Nothing for a text that names
 * no date or time, or one that doesn't exist.
 */
export function readTypedTime(kind: TypedTimeKind, typed: string): string | undefined {
  const text = typed
    .normalize('NFKC')
    .replace(/\s*[/.。年月]\s*/g, '-')
    .replace('日', ' ')
    .trim();
  const named = FORMS[kind].exec(text)?.groups;
  if (!named) return undefined;
  const { year = '2000', month = '1', day = '1', hour = '0', minute = '00' } = named;
  const date = [year, month.padStart(2, '0'), day.padStart(2, '0')].join('-');
  const clock = `${hour.padStart(2, '0')}:${minute}`;
  if (!isCanonicalTime(`${date}T${clock}:00.000Z`)) return undefined;
  return { date, dateTime: `${date} ${clock}`, time: clock }[kind];
}

/**
 * The instant of a typed date and time as the server takes it, by the clocks of a zone, or else by
 * this computer's.
 */
export function typedInstant(typed: string, zone?: string): string | null {
  const read = readTypedTime('dateTime', typed);
  if (!read) return null;
  if (zone === undefined) return new Date(read).toISOString();
  const [year = 0, month = 0, day = 0, hour = 0, minute = 0] = read.split(/\D/).map(Number);
  return new Date(zonedWallTimeToInstant({ year, month, day, hour, minute }, zone)).toISOString();
}
