/*
 * Runs the invitation parser over a text of sample letters and notes under each heading where the
 * result differs from the values written there. The rebuilt text is compared with the very file it
 * was read from, so that file is both input and expectation. A new, changed or vanished finding
 * therefore fails the test until the snapshot is updated.
 */
import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { expect, test } from 'vitest';
import { HOME_TIME_ZONE, toZonedInput } from '#shared/time/zones';
import { parseInviteText } from './parse';

/** Its head tells the form. */
const TEXT = fileURLToPath(new URL('read-invitations.txt', import.meta.url));

/** What is right where a letter says nothing: a blank, or what the form holds anyway. */
const UNSAID = {
  start: '',
  kind: '|VIDEO',
  company: '',
  round: '|一面',
  length: '|60',
  address: '',
};

test('invitations are read as the text beside says', async () => {
  const [head = '', ...letters] = readFileSync(TEXT, 'utf8').split(/^(?==== 20)/m);
  const read = letters.map(withFindings).join('');
  const found = read.match(/^found .*/gm) ?? [];
  const blank = found.filter((line) => line.startsWith('found no ')).length;
  const sum = `In all: ${found.length - blank} wrong, ${blank} blank`;
  await expect(head.replace(/^In all: .*/m, sum) + read).toMatchFileSnapshot(TEXT);
});

function withFindings(entry: string): string {
  const [top = '', ...letter] = entry.split('\n\n');
  // Findings of an earlier run are dropped here and worked out anew; otherwise they would pile up
  // with each update.
  const [time = '', ...rightLines] = top.split('\n').filter((line) => !line.startsWith('found '));
  const right = { ...UNSAID, ...Object.fromEntries(rightLines.map((line) => line.split(': '))) };
  const findings = Object.entries(fieldsOf(letter.join('\n\n'), time.replace('=== ', '')))
    .filter(([field, found]) => !isMeant(right[field], found))
    .map(([field, found]) => (found ? `found ${field}: ${found}` : `found no ${field}`));
  return [[time, ...rightLines, ...findings].join('\n'), ...letter].join('\n\n');
}

function fieldsOf(letter: string, time: string): Record<keyof typeof UNSAID, string> {
  // The heading's time is the "now" of the letter: "2026-10-20 09:00" becomes
  // "2026-10-20T09:00+08:00", whatever zone the machine is in.
  const found = parseInviteText(letter, {
    nowMs: Date.parse(`${time.replace(' ', 'T')}+08:00`),
    timeZone: HOME_TIME_ZONE,
    companies: [],
  });
  return {
    start: found.startAt ? toZonedInput(found.startAt, HOME_TIME_ZONE).replace('T', ' ') : '',
    kind: found.mode ?? (found.platform ? 'VIDEO' : ''),
    company: found.company ?? '',
    round: found.roundLabel ?? '',
    length: String(found.durationMin ?? ''),
    address: found.address ?? '',
  };
}

/** Blanks and signs between the words don't count. */
function isMeant(right: string, found: string): boolean {
  const bare = (text: string) => text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '');
  return right.split('|').some((one) => {
    // Brackets hold what may be missing: "[North] Tower 3" becomes "(?:north)?tower3", which fits
    // "Tower 3" too. Nothing needs escaping, as `bare` leaves only letters and digits.
    const parts = one
      .split(/([[\]])/)
      .map((part) => ({ '[': '(?:', ']': ')?' })[part] ?? bare(part));
    // An empty alternative fits only a blank, while "*" accepts whatever was found.
    return one === '*' || new RegExp(`^${parts.join('')}$`).test(bare(found));
  });
}
