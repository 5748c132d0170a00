import { bullets } from '#shared/resumes/outline';
import { PERIOD } from './periods';

/** In characters: the first line of a paragraph may have a bullet, or be indented. */
const INDENT_MAX = 3;

/** How much further below than a new line a new paragraph stands, where it does. */
const PARAGRAPH_GAP = 1.15;

/** A line that fills so much of its room shows where the column ends. Where another ends there, less will do. */
const FULL_SHARE = 0.95;
const FULL_SHARE_OF_TWO = 0.6;

/** The width of a letter or digit, in that of a Chinese character. */
const LETTER_WIDTH = 0.6;

/** A label such as "邮箱：" begins something else. */
const LABEL = /^\p{L}{2,8}[：:]/u;
/** A sentence, or an entry with its period at the right margin. */
const ENDS_HERE = new RegExp(`[。！？；：.!?;:]$|${PERIOD.source}$`, 'iu');

/** What has to stay in one line with the first sign: a word, and the marks around it. */
const FIRST_WORD = /^[\p{Ps}\p{Pi}]*(?:[!-~]+|.)[，。、；：！？\p{Pe}\p{Pf}]*/u;

/** Lengths are in points; `y` is the higher, the further up a line stands. */
export interface PrintedLine {
  text: string;
  left: number;
  /** Where its last cell begins: a label may stand beside the first line of a paragraph. */
  start: number;
  right: number;
  y: number;
  size: number;
}

interface PrintedPage {
  width: number;
  lines: PrintedLine[];
}

/** Paragraphs, as they were before they were broken into the lines of a page. */
export function wholeLines(pages: PrintedPage[]): string[] {
  const whole: string[] = [];
  let before: { line: PrintedLine; page: PrintedPage } | undefined;
  for (const { width, lines } of pages) {
    const page = { width, lines: lines.reduce(inOrder, []) };
    for (const line of page.lines) {
      const isRest = before && goesOn(before.line, line, before.page);
      whole.push(isRest ? joined(whole.pop() ?? '', line.text) : line.text);
      before = { line: { ...line, left: line.start }, page };
    }
  }
  return whole;
}

/** Browsers print lists whose bullets they draw after all the rest: each line goes below the one above it. */
function inOrder(lines: PrintedLine[], line: PrintedLine): PrintedLine[] {
  // A long address may reach a little into the next column.
  const isInColumn = ({ left, right }: PrintedLine) => {
    const shared = Math.min(right, line.right) - Math.max(left, line.left);
    return shared > Math.min(right - left, line.right - line.left) / 4;
  };
  const next = lines.findIndex((one) => one.y < line.y && isInColumn(one));
  return next < 0 ? [...lines, line] : lines.toSpliced(next, 0, line);
}

/** Words that aren't Chinese have a blank between them. */
function joined(line: string, rest: string): string {
  const isGap = /[!-~\p{Script=Latin}]$/u.test(line) && /^[!-~\p{Script=Latin}]/u.test(rest);
  return `${line}${isGap && !/\w-$/.test(line) ? ' ' : ''}${rest}`;
}

/** Where its column had no room for the next word. */
function goesOn(line: PrintedLine, next: PrintedLine, page: PrintedPage): boolean {
  if (ENDS_HERE.test(line.text) || beginsAnew(next.text)) return false;
  // An English heading or name looks like a word that had no room.
  if (/^[^、]*[!-+\--~]$/.test(line.text) && /^[A-Z]/.test(next.text)) return false;
  const hasNoRoom = () => line.right + widthOfFirstWord(line, next) > endOfColumn(line, page);
  return isAlike(line, next) && hasNoRoom() && !isFurtherBelow(line, next, page);
}

/** So do the entries of a résumé, which tell their period, and no sentence. */
function beginsAnew(line: string): boolean {
  return LABEL.test(line) || isListed(line) || (PERIOD.test(line) && !/[，。；]/.test(line));
}

/** Behind a bullet or a number. */
export function isListed(line: string): boolean {
  return bullets(line)[0] !== line;
}

function isAlike(one: PrintedLine, other: PrintedLine): boolean {
  return (
    Math.abs(one.size - other.size) < 0.5 && Math.abs(one.left - other.left) < INDENT_MAX * one.size
  );
}

/** Chinese lines are higher than others of the same size. */
function isFurtherBelow(line: PrintedLine, next: PrintedLine, { lines }: PrintedPage): boolean {
  const isChinese = ({ text }: PrintedLine) => /\p{Script=Han}/u.test(text);
  const heights = lines.flatMap((one, at) => {
    const above = lines[at - 1];
    const height = above && isAlike(above, one) && isAlike(one, next) ? above.y - one.y : 0;
    return height >= one.size && isChinese(one) === isChinese(next) ? height : [];
  });
  return line.y - next.y > PARAGRAPH_GAP * Math.min(...heights);
}

function widthOfFirstWord(line: PrintedLine, { text, size }: PrintedLine): number {
  const [word = ''] = FIRST_WORD.exec(text) ?? [];
  const letters = word.match(/[!-~]/g)?.length ?? 0;
  const blank = /[!-~]$/.test(line.text) || letters > 0 ? 0.25 : 0;
  return size * (word.length - letters + letters * LETTER_WIDTH + blank);
}

/**
 * As far as its furthest line, if that one is full: what stands beside it bounds a column, or a margin as wide
 * as the left one. Without a full line nothing goes on.
 */
function endOfColumn(line: PrintedLine, { width, lines }: PrintedPage): number {
  const beside = lines.filter(
    (one) => one.left > line.right && Math.abs(one.y - line.y) < 3 * line.size,
  );
  const margin = width - Math.min(...lines.map(({ left }) => left));
  const bound = Math.min(margin, ...beside.map(({ left }) => left));
  const [furthest = 0, second = 0] = lines
    .filter(({ left, start }) =>
      [left, start].some((at) => Math.abs(at - line.left) < INDENT_MAX * line.size),
    )
    .map(({ right }) => right)
    .filter((right) => beside.length === 0 || right < bound)
    .sort((a, b) => b - a);
  const fullShare = furthest - second < line.size ? FULL_SHARE_OF_TWO : FULL_SHARE;
  const isFull = furthest - line.left > fullShare * (bound - line.left);
  return isFull ? furthest : Number.POSITIVE_INFINITY;
}
