/*
 * Tests `readResume` against a text file that holds résumés and, below each, what was read from
 * it. The file is both input and expectation: old readings are stripped, made anew and compared
 * with the whole file.
 */
import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { expect, test } from 'vitest';
import { resumePdfPlainText } from '#shared/resumes/printed';
import type { ParsedResume } from '#shared/resumes/resume';
import { readResume } from './resumes-reading';

/** Its head tells the form. */
const TEXT = fileURLToPath(new URL('read-resumes.txt', import.meta.url));

/**
 * The lookahead keeps the "=== " line with its résumé. What stands before the first one is the
 * head, so the file must not begin with a résumé.
 */
const [head = '', ...resumes] = readFileSync(TEXT, 'utf8').split(/^(?==== )/m);

test('résumés are read as the text beside says', async () => {
  await expect(head + resumes.map(withReading).join('\n')).toMatchFileSnapshot(TEXT);
});

test('a printed version tells the same of its person when it is read', () => {
  // Takes out title lines and earlier readings, which aren't part of a résumé.
  const read = resumes.map((one) => readResume(one.replace(/^[>=].*/gm, '')));
  const again = read.map((one) => readResume(resumePdfPlainText(one)));
  const said = (all: ParsedResume[]) => all.map(({ skills }) => skills?.at(-1));
  expect(said(again)).toEqual(said(read));
});

function withReading(entry: string): string {
  const [title = '', ...lines] = entry
    .replace(/^>.*\n?/gm, '')
    .trimEnd()
    .split('\n');
  // Wrapping and flattening lets a single object such as `basic` pass the same way as a list.
  const read = Object.entries(readResume(lines.join('\n'))).flatMap(([part, found]) =>
    [found].flat().map((one) => `> ${part}: ${told(one)}\n`),
  );
  return `${[title, ...lines].join('\n')}\n\n${read.join('')}`;
}

function told(one: string | object): string {
  if (typeof one === 'string') return one;
  // Empty fields are left out, and line breaks become " / " to keep a reading on one line.
  return Object.entries(one)
    .flatMap(([field, value]) => (value ? `${field} ${value.replaceAll('\n', ' / ')}` : []))
    .join(' | ');
}
