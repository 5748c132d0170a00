/*
 * Plays written interviews through the recognisers and compares the outcome with the file they
 * were read from, which is input and snapshot in one. A row that opens with "?" or "." and a blank
 * is a spoken line. Its old note behind "←" is cut off before playing and written anew, and the
 * sums in the head are counted from the new notes.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { type Fault, PlayedInterview } from './testing/played-interview';
import { RECOGNISERS, spokenLine } from './testing/spoken-lines';

const FILE = 'noticed-questions.txt';
const FAULTS: Fault[] = ['late', 'missed', 'in halves', 'taken'];

/** Plays an interview with every recogniser, and writes anew what stands behind "←". */
function played(interview: string): string {
  const rows = interview.split('\n').map((row) => {
    const text = row.replace(/ ← .*/, '');
    return { text, said: /^[?.] /.test(text) ? spokenLine(text) : undefined };
  });
  const lines = rows.flatMap(({ said }) => said ?? []);
  const interviews = Object.entries(RECOGNISERS).map(
    ([name, recogniser]) => [name, new PlayedInterview(lines, recogniser)] as const,
  );
  return rows
    .map(({ text, said }) => {
      const found = FAULTS.flatMap((fault) => {
        const by = interviews.filter(([, one]) => said && one.faultOf(said) === fault);
        if (by.length === 0) return [];
        // A fault that all recognisers share stands alone; otherwise the ones that show it are
        // named.
        return by.length < interviews.length
          ? `${fault} (${by.map(([name]) => name).join(', ')})`
          : fault;
      });
      return found.length > 0 ? `${text} ← ${found.join(', ')}` : text;
    })
    .join('\n');
}

test('noticed questions, and remarks that are taken for one', async () => {
  const text = readFileSync(new URL(FILE, import.meta.url), 'utf8');
  // The lookahead leaves the "#" with its interview, so joining restores the text.
  const [head = '', ...interviews] = text.split(/^(?=#)/m);
  const now = interviews.map(played).join('');
  const sums = FAULTS.map(
    (fault) => `${now.match(new RegExp(`←.* ${fault}`, 'g'))?.length ?? 0} ${fault}`,
  );
  const sum = `In all: ${sums.join(', ')}`;
  await expect(head.replace(/^In all: .*/m, sum) + now).toMatchFileSnapshot(FILE);
});
