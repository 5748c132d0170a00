interface FoundWord<Meaning extends string> {
  meaning: Meaning;
  index: number;
  end: number;
}

/**
 * Finds the words of a table in a text. They stand under their meanings, with blanks between them.
 * Where several begin at one place, the longest counts: so a word that only looks like another, as
 * "面试官" looks like "面试", stands under "nothing".
 * "…" stands for up to twenty other characters of the clause, and "_" for a blank.
 */
export function wordFinder<Meaning extends string>(
  table: Readonly<Record<Meaning, string>>,
): (text: string) => FoundWord<Exclude<Meaning, 'nothing'>>[] {
  const words = Object.entries<string>(table)
    .flatMap(([meaning, group]) => (group.match(/\S+/g) ?? []).map((word) => ({ meaning, word })))
    .sort((a, b) => sureLength(b.word) - sureLength(a.word) || b.word.length - a.word.length);
  const pattern = new RegExp(words.map(({ word }) => `(${patternOf(word)})`).join('|'), 'gi');
  return (text) =>
    [...text.matchAll(pattern)]
      .map((match) => {
        const [found, ...groups] = match;
        const word = words[groups.findIndex((group) => group !== undefined)];
        const meaning = word?.meaning as Exclude<Meaning, 'nothing'>;
        return { meaning, index: match.index, end: match.index + found.length };
      })
      .filter(({ meaning }) => meaning !== 'nothing');
}

/** "通过…参加" leaves "通过后参加" to "通过后". */
function sureLength(word: string): number {
  return word.split('…')[0]?.length ?? 0;
}

function patternOf(word: string): string {
  const pattern = word
    .replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')
    .replaceAll('…', '[^,。;!?\\n]{0,20}?')
    .replaceAll('_', ' +');
  // A Latin word isn't a part of a longer one.
  const [start, end] = [/^[a-z]/i, /[a-z]$/i].map((edge) => (edge.test(word) ? '\\b' : ''));
  return start + pattern + end;
}
