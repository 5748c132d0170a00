import { dayKey } from '#shared/time/local-time';

/** How an iCalendar file (RFC 5545) writes its values and its lines. */

const LINE_MAX_BYTES = 75;

export function escapeIcsText(text: string): string {
  return text.replace(/[\\;,]/g, '\\$&').replace(/\r\n|\r|\n/g, '\\n');
}

/** "20261021T060000Z" */
export function icsUtcStamp(atMs: number): string {
  return new Date(atMs).toISOString().replace(/[-:]|\.\d+/g, '');
}

/** "20261021": that day, wherever the calendar is. */
export function icsDate(atMs: number): string {
  return dayKey(atMs).replaceAll('-', '');
}

/** "PT1H30M" */
export function icsDuration(minutes: number): string {
  const whole = Math.max(0, Math.round(minutes));
  const [hours, rest] = [Math.floor(whole / 60), whole % 60];
  return `PT${hours > 0 ? `${hours}H` : ''}${rest > 0 || hours === 0 ? `${rest}M` : ''}`;
}

export function icsFile(lines: readonly string[]): string {
  return lines.map((line) => `${foldIcsLine(line)}\r\n`).join('');
}

/** The limit counts bytes, and no character may be cut. */
function foldIcsLine(line: string): string {
  const encoder = new TextEncoder();
  let folded = '';
  let bytes = 0;
  for (const character of line) {
    const size = encoder.encode(character).length;
    if (bytes + size > LINE_MAX_BYTES) {
      folded += '\r\n ';
      bytes = 1;
    }
    folded += character;
    bytes += size;
  }
  return folded;
}
