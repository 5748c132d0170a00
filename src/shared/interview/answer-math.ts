/** Formulas come from a model: they may neither load anything nor grow without bounds. */
export const KATEX_OPTIONS = Object.freeze({
  trust: false,
  throwOnError: false,
  strict: 'ignore',
  maxExpand: 1000,
  maxSize: 20,
});

const FENCE = /^ {0,3}(`{3,}|~{3,})/;
const INDENTED_CODE = /^( {4}|\t)/;
const FORMULA_START = /^[ >]*\\\[\s*$/;
const FORMULA_END = /^[ >]*\\\]\s*$/;

export function hasMathDelimiters(text: string): boolean {
  return text.includes('$$') || hasTexOpener(text);
}

/**
 * Markdown would read TeX's `\(` and `\[` as escaped brackets, so they become `$$`, outside code. While
 * the text grows, a formula's last line may still come.
 */
export function normalizeMathDelimiters(text: string, growing = false): string {
  if (!hasTexOpener(text)) return text;
  let openFence = '';
  let isInFormula = false;
  const lines = text.split('\n');
  return lines
    .map((line, index) => {
      const fence = FENCE.exec(line)?.[1];
      if (openFence) {
        if (fence?.startsWith(openFence)) openFence = '';
        return line;
      }
      if (isInFormula) {
        isInFormula = !FORMULA_END.test(line);
        return isInFormula ? line : line.replace('\\]', '$$$$');
      }
      if (fence) openFence = fence;
      if (fence || INDENTED_CODE.test(line)) return line;
      isInFormula = FORMULA_START.test(line) && isFormula(lines.slice(index + 1), growing);
      return isInFormula ? line.replace('\\[', '$$$$') : convertLine(line);
    })
    .join('\n');
}

function isFormula(lines: string[], growing: boolean): boolean {
  const stop = lines.find((line) => FORMULA_END.test(line) || FENCE.test(line));
  return stop === undefined ? growing : FORMULA_END.test(stop);
}

function hasTexOpener(text: string): boolean {
  return text.includes('\\(') || text.includes('\\[');
}

/** What the characters up to `end` become. */
interface Piece {
  text: string;
  end: number;
}

function convertLine(line: string): string {
  let converted = '';
  for (let at = 0; at < line.length; ) {
    const piece = codeSpanAt(line, at) ?? mathAt(line, at);
    converted += piece?.text ?? line.charAt(at);
    at = piece?.end ?? at + 1;
  }
  return converted;
}

function codeSpanAt(line: string, at: number): Piece | undefined {
  let ticks = 0;
  while (line[at + ticks] === '`') ticks++;
  if (ticks === 0) return undefined;
  const closer = line.indexOf('`'.repeat(ticks), at + ticks);
  const end = closer < 0 ? line.length : closer + ticks;
  return { text: line.slice(at, end), end };
}

function mathAt(line: string, at: number): Piece | undefined {
  const isInline = line.startsWith('\\(', at);
  if (!isInline && !line.startsWith('\\[', at)) return undefined;
  const closer = line.indexOf(isInline ? '\\)' : '\\]', at + 2);
  if (closer < 0) return undefined;
  const formula = line.slice(at + 2, closer);
  if (!formula.trim() || formula.includes('$$')) return undefined;
  return { text: isInline ? `$$${formula}$$` : `\n$$\n${formula.trim()}\n$$\n`, end: closer + 2 };
}
