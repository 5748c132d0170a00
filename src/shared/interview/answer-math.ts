import { dollarFormulaAt } from './dollar-formula';

/** Formulas come from a model: they may neither load anything nor grow without bounds. */
export const KATEX_OPTIONS = Object.freeze({
  trust: false,
  throwOnError: false,
  strict: 'ignore',
  maxExpand: 1000,
  maxSize: 20,
});

/** What stands before a line's words: blanks, and the marks of quotations and list items. */
export const MARGIN = /^(?:[ \t>]|(?:[-*+]|\d+[.)])[ \t])*/;
/** The margin of a list item, or of a line that ends the list. */
const ITEM_MARGIN = /^(?:[ \t]*(?:[-*+]|\d+[.)]) +|(?=\S))/gm;

/** Begins a block of code behind a line's margin. "```npm i```" is code within a line. */
export const FENCE = /(`{3,}(?![^\n`]*`)|~{3,})/;
/** Code without an end reaches to the end of the text, or of its line. */
export const CODE_BLOCK = new RegExp(
  String.raw`${MARGIN.source}${FENCE.source}(?:[^]*?\n[ \t>]*\1.*|[^]*)`,
  'my',
);
const CODE_SPAN = /(`+)(?!`)(?:.*?\1|.*)/y;
const INDENTED_LINE = /^(?: {4}|\t).*/my;

/** It has no width, and keeps the marks of two formulas apart that stand side by side. */
const GAP = '\u200B';
const INLINE_FORMULA = /\\\(.*?\\\)|\$\$.+?\$\$/y;
/** One whose "$$" stand in one line isn't displayed: Markdown reads it as part of the line. */
const DISPLAY_START = new RegExp(String.raw`\\\[|(?<=${MARGIN.source})\$\$(?!.*\$\$)`, 'my');
/** A model means it to be displayed all the same if it stands alone there, or goes on in other lines. */
const WRITTEN_DISPLAY_START = new RegExp(
  String.raw`(?<=${MARGIN.source})\$\$(?!.*\$\$[ \t]*\S)|\$\$(?=[ \t]*(?:\n|\\begin\{(?:align|equation|gather)))`,
  'my',
);
/** "$$ 是进程号，$? 是返回值" has only words behind its dollars, and no sign of a formula. */
const WORDS_ALONE = /\$\$ (?:[^\n\\=^_$]|\$(?!\$)){2,}$/my;
/** A line break would end the table. */
const DISPLAY_IN_CELL = /\\\[(?<=^[ \t>]*\|.*).*?\\\]/my;
/** No formula goes on behind a blank line, or holds code. */
const NO_FORMULA = /\n\s*\n|^\s*(?:```|~~~)|\$\$/m;

export function hasMathDelimiters(text: string): boolean {
  return text.includes('$$') || text.includes('\\(') || text.includes('\\[');
}

/** Within a line, neither code nor a formula begins before one of these. */
const PLAIN = /\n|.[^\n\\`$]*/sy;

/** What the characters up to `end` become. */
interface Piece {
  text: string;
  end: number;
}

/**
 * Markdown would read TeX's `\(` and `\[` as escaped brackets, so they become `$$`, outside code. While
 * the text grows, the end of its last formula may still come. `asWritten` also finds the formulas that
 * models mark in other ways.
 */
export function normalizeMathDelimiters(text: string, growing = false, asWritten = false): string {
  if (!hasMathDelimiters(text) && !(asWritten && text.includes('$'))) return text;
  const itemMarginAt = itemMargins(text);
  let converted = '';
  for (let at = 0; at < text.length; ) {
    const piece =
      codeAt(text, at, itemMarginAt) ??
      (asWritten ? writtenAt(text, at, growing) : undefined) ??
      inlineAt(text, at) ??
      displayAt(text, at, growing) ??
      (asWritten ? plainDollarAt(text, at) : undefined) ??
      plainAt(text, at);
    converted += piece.text;
    at = piece.end;
  }
  return converted;
}

type ItemMargins = (at: number) => string;

/** Gives the margin of the list item that a place lies in. Asked in their order, it reads a text once. */
function itemMargins(text: string): ItemMargins {
  const margins = text.matchAll(ITEM_MARGIN);
  let next = margins.next();
  let margin = '';
  return (at) => {
    for (; !next.done && next.value.index < at; next = margins.next()) margin = next.value[0];
    return margin;
  };
}

function codeAt(text: string, at: number, itemMarginAt: ItemMargins): Piece | undefined {
  const code =
    matchAt(CODE_BLOCK, text, at) ??
    matchAt(CODE_SPAN, text, at) ??
    indentedCodeAt(text, at, itemMarginAt);
  return code === undefined ? undefined : { text: code, end: at + code.length };
}

/** The lines of a list item are indented as far as its words, and code further. */
function indentedCodeAt(text: string, at: number, itemMarginAt: ItemMargins): string | undefined {
  const line = matchAt(INDENTED_LINE, text, at);
  if (line === undefined) return undefined;
  return matchAt(INDENTED_LINE, line.slice(itemMarginAt(at).length), 0) && line;
}

/** What models mark otherwise: "$n$", "$$…$$" alone on a line, and "\\[…\\]" in a table. */
function writtenAt(text: string, at: number, growing: boolean): Piece | undefined {
  if (text[at] !== '$' && text[at] !== '\\') return undefined;
  const formula = dollarFormulaAt(text, at);
  if (formula) return inlinePiece(text, at + formula.length + 2, formula);
  const inCell = matchAt(DISPLAY_IN_CELL, text, at);
  if (inCell) return inlinePiece(text, at + inCell.length, inCell.slice(2, -2));
  return displayAt(text, at, growing, WRITTEN_DISPLAY_START);
}

function inlineAt(text: string, at: number): Piece | undefined {
  const formula = matchAt(INLINE_FORMULA, text, at)?.slice(2, -2);
  if (!formula?.trim() || formula.includes('$$')) return undefined;
  return inlinePiece(text, at + formula.length + 4, formula);
}

function inlinePiece(text: string, end: number, formula: string): Piece {
  const isFollowed = text[end] === '$' || text.startsWith('\\(', end);
  // A dollar at either end would be taken for one of the marks: "$50\$$".
  return { text: `$$${formula.replace(/^(?=\$)|(?<=\$)$/g, ' ')}$$${isFollowed ? GAP : ''}`, end };
}

/** Markdown wants its marks on lines of their own, so text beside them moves to another. */
function displayAt(
  text: string,
  at: number,
  growing: boolean,
  startsWith = DISPLAY_START,
): Piece | undefined {
  const start = matchAt(startsWith, text, at);
  if (!start || matchAt(WORDS_ALONE, text, at)) return undefined;
  const end = text.indexOf(start === '$$' ? '$$' : '\\]', at + 2);
  const source = text.slice(at + 2, end < 0 ? undefined : end);
  // No formula begins or ends with ">", but the lines of a quotation do.
  const formula = source.replace(/^[\s>]+|[\s>]+$/g, '');
  const isFormula = end < 0 ? growing : formula !== '';
  if (!isFormula || NO_FORMULA.test(source.trim())) return undefined;

  const before = text.slice(0, at);
  const margin = MARGIN.exec(before.slice(before.lastIndexOf('\n') + 1))?.[0] ?? '';
  const newLine = `\n${margin.replace(/[^\s>]/g, ' ')}`;
  const opened = `${before.endsWith(`\n${margin}`) ? '' : newLine}$$${newLine}${formula}`;
  if (end < 0) return { text: opened, end: text.length };
  const after = text[end + 2] === '\n' ? '' : newLine;
  return { text: `${opened}${newLine}$$${after}`, end: end + 2 };
}

/** Markdown would take two dollars that enclose nothing for the beginning of a formula. */
function plainDollarAt(text: string, at: number): Piece | undefined {
  const isFirst = text.startsWith('$$', at) && text[at - 1] !== '\\';
  return isFirst ? { text: '\\$', end: at + 1 } : undefined;
}

function plainAt(text: string, at: number): Piece {
  const plain = matchAt(PLAIN, text, at) ?? '';
  return { text: plain, end: at + plain.length };
}

function matchAt(pattern: RegExp, text: string, at: number): string | undefined {
  pattern.lastIndex = at;
  return pattern.exec(text)?.[0];
}
