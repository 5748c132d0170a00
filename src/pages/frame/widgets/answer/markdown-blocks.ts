import { FENCE, MARGIN } from '#shared/interview/answer-math';

/** Begins code or a displayed formula, but none in a quotation, where each line has a mark of its own. */
const OPENING = new RegExp(String.raw`^(?![^\`~$]*>)(${MARGIN.source})(?:${FENCE.source}|\$\$$)`);
const NUMBER = /^\d+(?=[.)]\s)/;
/** More digits are a year: "2019. 毕业". */
const ITEM = /^\s*(?:[-*+]|\d{1,2}[.)])(?=\s)/;
/** Below words, Markdown takes indented items and code for more words, and items that don't begin with 1. */
const MISSED = /^(\s+)(?:[-*+]\s|\d+[.)]\s|`{3}|~{3})|^(?!1[.)])\d{1,2}[.)]\s/;
const BELOW_FIRST_ROW = /^\s*(?:(\|)\s*)?:?-+:?\s*\|[|:\s-]*$/;
const INDENTED_CODE = /^(?: {4}|\t)/;
/** A model that is stuck goes on and on like this. So many lists, each within the last, exhaust the parser. */
const STUCK = /^[ \t]*(?=(?:(?:>|(?:[-*+]|\d+[.)])[ \t])[ \t]*){50})(\d*)/;

/** What a line must be to go on with these. Behind a blank one, only lists go on. */
const GOES_ON = {
  words: /^/,
  code: /^\s/,
  list: /^\s|^(?:[-*+]|\d+[.)])(?:\s|$)/,
  quotation: /^>/,
  table: /^\s*\|/,
  bareTable: /\|/,
};
type Kind = keyof typeof GOES_ON;

/**
 * Code or a displayed formula that goes on. Where its lines stand less far in than its marks, Markdown
 * would end the list item there, and take the second mark for the beginning of other code.
 */
interface Enclosed {
  mark: string;
  /** Its lines get this in place of their own indentation. */
  margin: string;
  indent: number;
}

/**
 * Cuts Markdown where the pieces read the same alone as together, and where a model goes on below a
 * list, a table or a quotation without the blank line that Markdown wants. Of a streaming answer only
 * the last piece changes, so a new word costs the same however long the answer has grown.
 */
export function markdownBlocks(text: string): string[] {
  const blocks: string[][] = [];
  let kind: Kind = 'words';
  let margin = '';
  let lastNumber = 0;
  let enclosed: Enclosed | undefined;
  let followsBlank = false;
  const lines = text.split('\n');
  for (const [at, written] of lines.entries()) {
    if (enclosed && !isNextItem(written, enclosed)) {
      const isEnd = written.trimStart().startsWith(enclosed.mark);
      const indent = isEnd ? indentOf(written) : Math.min(indentOf(written), enclosed.indent);
      blocks.at(-1)?.push(enclosed.margin + written.slice(indent));
      if (isEnd) enclosed = undefined;
      continue;
    }
    enclosed = undefined;
    const line = withStuckMarksAsText(written);
    const isBlank = line.trim() === '';
    if (!isBlank) {
      const missed = kind === 'words' ? MISSED.exec(line) : null;
      const goesOn = GOES_ON[followsBlank ? 'list' : kind].test(line);
      // Markdown would count on, and make "7. 选 D" below "3. 选 B" the fourth.
      const number = Number(NUMBER.exec(line)?.[0] ?? lastNumber);
      const skips = kind === 'list' && number > lastNumber + 1;
      lastNumber = number;
      if (missed || skips || !goesOn || blocks.length === 0) {
        blocks.push([]);
        margin = missed?.[1] ?? '';
      }
      kind = kindOf(line, followsBlank, kind);
    }
    const moved = line.startsWith(margin) ? line.slice(margin.length) : line;
    blocks.at(-1)?.push(moved);
    followsBlank = isBlank;

    const opening = OPENING.exec(moved);
    if (!opening) continue;
    const [, marks = '', mark = '$$'] = opening;
    let first = at + 1;
    while (lines[first]?.trim() === '') first++;
    const indent = Math.min(
      indentOf(lines[first] ?? ''),
      line.length - moved.length + marks.length,
    );
    enclosed = { mark, margin: marks.replace(/\S/g, ' '), indent };
  }
  return blocks.map((lines) => lines.join('\n').trimEnd());
}

/** Behind a mark that is none, the others are none either. */
export const withStuckMarksAsText = (line: string): string => line.replace(STUCK, '$1\\');

const indentOf = (line: string): number => line.length - line.trimStart().length;

/** Models forget the end of an item's code at times, and the next item must not be drawn as code. */
function isNextItem(line: string, { mark, indent }: Enclosed): boolean {
  return mark !== '$$' && indentOf(line) < indent && ITEM.test(line);
}

function kindOf(line: string, followsBlank: boolean, above: Kind): Kind {
  if (above === 'list' && /^\s/.test(line)) return above;
  if (ITEM.test(line) && above !== 'code') return 'list';
  if (line.startsWith('>')) return 'quotation';
  const below = BELOW_FIRST_ROW.exec(line);
  if (below) return below[1] ? 'table' : 'bareTable';
  if (INDENTED_CODE.test(line) && (followsBlank || above === 'code')) return 'code';
  return !followsBlank && GOES_ON[above].test(line) ? above : 'words';
}
