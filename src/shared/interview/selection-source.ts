/** What Markdown surely shows as it is written: all but blanks and the marks inside of lines. */
const SHOWN = /[^\s*_~`\\|]/g;
/** What stands before the words of a list, a heading or a quotation, and the fence around code. */
const LINE_MARK = /^(?:[ \t]|(?:[-+*>]|#+|\d+[.)])[ \t])*(?:```.*)?/gm;
/** A formula's other signs look otherwise on screen: "n - 1" has a longer dash there. */
const SHOWN_IN_FORMULAS = /[A-Za-z\d\u2E80-\u9FFF]/g;
/** TeX's words but those that are shown themselves, as in "O(n \log n)". */
const TEX_WORD = /\\(?!log|ln|lim|max|min|sin|cos|tan|exp|arg)[a-z]+/gi;
/** What stands below a fraction's line is selected before what stands above it. */
const FRACTION = /(\\[dt]?frac)(\{(?:[^{}]|\{[^{}]*\})*\})(\{(?:[^{}]|\{[^{}]*\})*\})/g;
const MARKED_SPAN = /(\*+|~~|`+)(?=\S).+?\1/g;
/** Elsewhere, two dollars may be those of prices. */
const SPAN_AMONG_FORMULAS = new RegExp(
  String.raw`${MARKED_SPAN.source}|\$\$[^$]+\$\$|\$[^$\n]+\$|\\\(.+?\\\)|\\\[[^]+?\\\]`,
  'g',
);

const blank = (text: string): string => ' '.repeat(text.length);

/**
 * Words that were selected on screen, as they are written in their Markdown: "很重要" may be
 * "很**重要**" there. Where only part of a marked span was selected, it comes whole, so that no mark
 * loses its other half. Words that aren't found stay as they are.
 */
export function sourceOfSelection(markdown: string, selected: string): string {
  if (markdown.includes(selected)) return selected;
  const unmarked = markdown.replace(LINE_MARK, blank);
  return (
    sourceIn(markdown, unmarked, selected) ??
    // An answer from one's own experience shows the marks of its lists.
    sourceIn(markdown, markdown, selected) ??
    sourceIn(
      markdown,
      unmarked.replace(FRACTION, '$1$3$2').replace(TEX_WORD, blank),
      selected,
      SHOWN_IN_FORMULAS,
      SPAN_AMONG_FORMULAS,
    ) ??
    selected
  );
}

/** The part of the Markdown whose words have the same signs as what was selected, compared by these alone. */
function sourceIn(
  markdown: string,
  words: string,
  selected: string,
  signs = SHOWN,
  markedSpan = MARKED_SPAN,
): string | undefined {
  const wanted = selected.match(signs)?.join('') ?? '';
  const shown = [...words.matchAll(signs)];
  const at = shown.join('').indexOf(wanted);
  const [first, last] = [shown[at], shown[at + wanted.length - 1]];
  if (!first || !last) return undefined;

  let [start, end] = [first.index, last.index + 1];
  for (const { 0: span, index } of words.matchAll(markedSpan)) {
    const spanEnd = index + span.length;
    const isInside = index < start && end < spanEnd;
    if (isInside || spanEnd <= start || end <= index) continue;
    start = Math.min(start, index);
    end = Math.max(end, spanEnd);
  }
  return markdown.slice(start, end);
}
