import { CODE_BLOCK } from '#shared/interview/answer-math';

/** A block of code, or lines that may be a table's rows. */
const CODE_OR_ROWS = new RegExp(
  String.raw`${CODE_BLOCK.source}|^[ \t>]*\|.*(?:\n[ \t>]*\|.*)*`,
  'gm',
);
/** Others only begin with a sign of code: "|| 返回第一个真值". */
const TABLE = /^.*\n[ \t>|:-]+(?:\n|$)/;
/** What a cell holds. Code without an end may still get it. */
const CODE_OR_FORMULA = /(`+)(?!`).*?(?<!`)\1(?!`)|\$\$.+?\$\$|`.*(?![\s\S])/g;
const OPEN_LINE_BREAK = /<(?:br?\s*\/?)?$/i;
const CELL_START = /(?<!\\)\|(?=.)/g;

interface Tables {
  text: string;
  /** Where the next words come. */
  end: number;
}

/**
 * Markdown ends a cell at each "|", also within the code and the formulas that it holds, so those get
 * other signs. And only the line below its first row makes a table of it: while that row grows, the line
 * is there already.
 */
export function readableTables(text: string, growing: boolean): Tables {
  let below = '';
  const read = text.replace(CODE_OR_ROWS, (rows: string, fence: string | undefined, at: number) => {
    const grows = growing && at + rows.length === text.length;
    const isFirstRow = grows && !rows.includes('\n');
    if (fence || !(isFirstRow || TABLE.test(rows))) return rows;
    if (!grows) return wholeCells(rows, false);
    const cells = wholeCells(rows, true).replace(OPEN_LINE_BREAK, '');
    const [margin] = cells.split('|', 1);
    if (isFirstRow) below = `\n${margin}|${'-|'.repeat(cells.match(CELL_START)?.length ?? 0)}`;
    return cells;
  });
  return { text: read + below, end: read.length };
}

function wholeCells(rows: string, growing: boolean): string {
  return rows.replace(CODE_OR_FORMULA, (held: string, codeMark: string | undefined) => {
    if (held.startsWith('$')) return held.replace(/(?<!\\)\|/g, '\\vert ');
    return codeMark || growing ? held.replace(/\\?\|/g, '\\|') : held;
  });
}
