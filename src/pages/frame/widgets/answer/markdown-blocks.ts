const FENCE = /^\s*(`{3,}|~{3,}|\$\$(?!.*\$))/;
const NUMBER = /^\d+(?=[.)]\s)/;
/** More digits are a year: "2019. 毕业". */
const ITEM = /^\s*(?:[-*+]|\d{1,2}[.)])(?=\s)/;
/** Below words, Markdown takes indented items and code for more words, and items that don't begin with 1. */
const MISSED = /^(\s+)(?:[-*+]\s|\d+[.)]\s|`{3}|~{3})|^(?!1[.)])\d{1,2}[.)]\s/;
/** Code that stands less far in than its marks would end the item, and they would enclose what follows. */
const SHALLOW_CODE = /^(\s+)(?:`{3}|~{3}).*\n(?!\1)\s*\S/;
const BELOW_FIRST_ROW = /^\s*(?:(\|)\s*)?:?-+:?\s*\|[|:\s-]*$/;
const INDENTED_CODE = /^(?: {4}|\t)/;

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
 * Cuts Markdown where the pieces read the same alone as together, and where a model goes on below a
 * list, a table or a quotation without the blank line that Markdown wants. Of a streaming answer only
 * the last piece changes, so a new word costs the same however long the answer has grown.
 */
export function markdownBlocks(text: string): string[] {
  const blocks: string[][] = [];
  let kind: Kind = 'words';
  let margin = '';
  let lastNumber = 0;
  let openFence = '';
  let followsBlank = false;
  const lines = text.split('\n');
  for (const [at, line] of lines.entries()) {
    const isBlank = line.trim() === '';
    if (!openFence && !isBlank) {
      const next = lines[at + 1] ?? '';
      const missed = (kind === 'words' ? MISSED : SHALLOW_CODE).exec(`${line}\n${next}`);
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
    blocks.at(-1)?.push(line.startsWith(margin) ? line.slice(margin.length) : line);

    const fence = FENCE.exec(line)?.[1];
    if (!openFence) openFence = fence ?? '';
    else if (fence?.startsWith(openFence)) openFence = '';
    followsBlank = isBlank;
  }
  return blocks.map((lines) => lines.join('\n').trimEnd());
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
