/** What Markdown surely shows as it is written: all but blanks and the marks of emphasis and code. */
const SHOWN = /[^\s*_~`\\]/g;

/**
 * Words that were selected on screen, as they are written in their Markdown: "很重要" may be
 * "很**重要" there. Words that aren't found stay as they are.
 */
export function sourceOfSelection(markdown: string, selected: string): string {
  const wanted = selected.match(SHOWN)?.join('');
  if (!wanted || markdown.includes(selected)) return selected;
  const shown = [...markdown.matchAll(SHOWN)];
  const at = shown.join('').indexOf(wanted);
  const [first, last] = [shown[at], shown[at + wanted.length - 1]];
  return first && last ? markdown.slice(first.index, last.index + 1) : selected;
}
