import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { expect, test } from 'vitest';
import { readResume } from './resumes-reading';

/** Its head tells the form. */
const TEXT = fileURLToPath(new URL('read-resumes.txt', import.meta.url));

test('résumés are read as the text beside says', async () => {
  const [head = '', ...resumes] = readFileSync(TEXT, 'utf8').split(/^(?==== )/m);
  await expect(head + resumes.map(withReading).join('\n')).toMatchFileSnapshot(TEXT);
});

function withReading(entry: string): string {
  const [title = '', ...lines] = entry
    .replace(/^>.*\n?/gm, '')
    .trimEnd()
    .split('\n');
  const read = Object.entries(readResume(lines.join('\n'))).flatMap(([part, found]) =>
    [found].flat().map((one) => `> ${part}: ${told(one)}\n`),
  );
  return `${[title, ...lines].join('\n')}\n\n${read.join('')}`;
}

function told(one: string | object): string {
  if (typeof one === 'string') return one;
  return Object.entries(one)
    .flatMap(([field, value]) => (value ? `${field} ${value.replaceAll('\n', ' / ')}` : []))
    .join(' | ');
}
