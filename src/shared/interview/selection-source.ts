/** What Markdown surely shows as it is written: all but blanks and the marks inside of lines. */
const SHOWN = /[^\s*_~`\\|]/g;
/** What stands before the words of a list, a heading or a quotation, and the fence around code. */
const LINE_MARK = /^[ \t]*(?:(?:[-+*>]|#+|\d+[.)])[ \t]+|```.*)/gm;
const MARKED_SPAN = /(\*+|~~|`+)(?=\S).+?\1/g;

const shownIn = (markdown: string) => [...markdown.matchAll(SHOWN)];

/**
 * Words that were selected on screen, as they are written in their Markdown: "很重要" may be
 * "很**重要**" there. Where only part of a marked span was selected, it comes whole, so that no mark
 * loses its other half. Words that aren't found stay as they are.
 */
export function sourceOfSelection(markdown: string, selected: string): string {
  const wanted = selected.match(SHOWN)?.join('');
  if (!wanted || markdown.includes(selected)) return selected;
  const unmarked = markdown.replace(LINE_MARK, (mark) => ' '.repeat(mark.length));
  // An answer from one's own experience shows the marks of its lists.
  const words = [unmarked, markdown].find((one) => shownIn(one).join('').includes(wanted)) ?? '';
  const shown = shownIn(words);
  const at = shown.join('').indexOf(wanted);
  const [first, last] = [shown[at], shown[at + wanted.length - 1]];
  if (!first || !last) return selected;

  let [start, end] = [first.index, last.index + 1];
  for (const { 0: span, index } of words.matchAll(MARKED_SPAN)) {
    const spanEnd = index + span.length;
    const isInside = index < start && end < spanEnd;
    if (isInside || spanEnd <= start || end <= index) continue;
    start = Math.min(start, index);
    end = Math.max(end, spanEnd);
  }
  return markdown.slice(start, end);
}
