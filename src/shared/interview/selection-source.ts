import { MAX_CONCEPT_CHARS } from '#shared/knowledge/answers/status';
import { dollarFormulaAt } from './dollar-formula';

/** What Markdown surely shows as it is written: all but blanks and the marks inside of lines. */
const SHOWN = /[^\s*_~`\\|]/g;
/** What stands before the words of a list, a heading or a quotation, and the fence around code. */
const LINE_MARK = /^(?:[ \t]|(?:[-+*>]|\d+[.)])[ \t])*(?:#+[ \t]|```.*)?/gm;
/** A formula's other signs look otherwise on screen: "n - 1" has a longer dash there. */
const SHOWN_IN_FORMULAS = /[A-Za-z\d\u2E80-\u9FFF]/g;
/** TeX's words but those that are shown themselves, as in "O(n \log n)". */
const TEX_WORD = /\\(?!log|ln|lim|max|min|sin|cos|tan|exp|arg)[a-z]+/gi;
/** What stands below a fraction's line is selected before what stands above it. */
const FRACTION = /(\\[dt]?frac)(\{(?:[^{}]|\{[^{}]*\})*\})(\{(?:[^{}]|\{[^{}]*\})*\})/g;
/** Code, bold words or a formula. A single dollar may also be that of a price. */
const MARKED_SPAN =
  /(\*+|~~|`+)(?=\S).+?\1|\$\$(?:[^$]|\$\d)+\$\$|\\\(.+?\\\)|\\\[(?:.|\n)+?\\\]|\$/g;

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
    ) ??
    selected
  );
}

/**
 * The part of the Markdown whose words have the same signs as what was selected, compared by these alone.
 * Where there are several, it is the shortest with a formula, or the shortest: "$d_k$" also stands within
 * longer formulas, and the letters of "$h_t$" within "weight".
 */
function sourceIn(
  markdown: string,
  words: string,
  selected: string,
  signs = SHOWN,
): string | undefined {
  const wanted = selected.match(signs)?.join('').replaceAll('−', '-') ?? '';
  const shown = [...words.matchAll(signs)];
  const text = shown.join('').replaceAll('−', '-');
  let source: string | undefined;
  for (let at = text.indexOf(wanted); at >= 0; at = text.indexOf(wanted, at + 1)) {
    const [first, last] = [shown[at], shown[at + wanted.length - 1]];
    if (!first || !last) break;
    const whole = withWholeSpans(markdown, first.index, last.index + 1);
    if (!source || rank(whole) < rank(source)) source = whole;
  }
  return source;
}

const rank = (source: string): number =>
  source.length + (/\$|\\[([]/.test(source) ? 0 : MAX_CONCEPT_CHARS);

function withWholeSpans(markdown: string, from: number, to: number): string {
  let [start, end] = [from, to];
  MARKED_SPAN.lastIndex = Math.max(0, markdown.lastIndexOf('\n\n', from));
  for (let found = MARKED_SPAN.exec(markdown); found; found = MARKED_SPAN.exec(markdown)) {
    const { 0: span, 1: mark, index } = found;
    if (index >= end) break;
    const formula = span === '$' ? dollarFormulaAt(markdown, index) : undefined;
    const spanEnd = index + (formula ? formula.length + 2 : span.length);
    // Bold words may be taken in part, but no formula among them.
    const isPart = mark !== undefined && index < start && end < spanEnd;
    MARKED_SPAN.lastIndex = isPart ? index + mark.length : spanEnd;
    if (isPart || spanEnd <= start) continue;
    const whole = [Math.min(start, index), Math.max(end, spanEnd)] as const;
    if (whole[1] - whole[0] <= MAX_CONCEPT_CHARS) [start, end] = whole;
  }
  return markdown.slice(start, end);
}
