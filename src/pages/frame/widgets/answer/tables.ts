/** A block of code, or a table's row. */
const CODE_OR_ROW = /^[ \t>]*(`{3,}|~{3,})[\s\S]*?(?:\n[ \t>]*\1|(?![\s\S]))|^[ \t>]*\|.*/gm;
/** What a cell holds. Code without an end may still get it. */
const CODE_OR_FORMULA = /(`+)(?!`).*?(?<!`)\1(?!`)|\$\$.+?\$\$|`.*/g;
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
  let rows = 0;
  let end = -1;
  let read = text.replace(CODE_OR_ROW, (part: string, fence: string | undefined, at: number) => {
    if (fence) return part;
    rows = at === end + 1 ? rows + 1 : 1;
    end = at + part.length;
    return wholeCells(part, growing && end === text.length);
  });
  if (!growing || end !== text.length) return { text: read, end: read.length };
  read = read.replace(OPEN_LINE_BREAK, '');
  const row = read.slice(read.lastIndexOf('\n') + 1);
  const [margin] = row.split('|', 1);
  const below = `\n${margin}|${'-|'.repeat(row.match(CELL_START)?.length ?? 0)}`;
  return { text: rows === 1 ? read + below : read, end: read.length };
}

function wholeCells(row: string, growing: boolean): string {
  return row.replace(CODE_OR_FORMULA, (held: string, codeMark: string | undefined) => {
    if (held.startsWith('$')) return held.replace(/(?<!\\)\|/g, '\\vert ');
    return codeMark || growing ? held.replace(/\\?\|/g, '\\|') : held;
  });
}
