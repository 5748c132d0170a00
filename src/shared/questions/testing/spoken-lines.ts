/** What an interviewer says, and how recognisers write it down. */

export interface SpokenLine {
  asks: boolean;
  /** What is said between pauses. */
  parts: string[];
  pausesMs: number[];
  /** What the noticed question must hold, as `wordsOf` gives it. */
  core: string[];
}

export interface Recogniser {
  /** How long after the speech its final result comes. */
  finalMs: number;
  atPause: ',' | '.' | '';
  atEnd: '?' | '.' | '';
}

export const RECOGNISERS = {
  quick: { finalMs: 350, atPause: ',', atEnd: '?' },
  slow: { finalMs: 850, atPause: '.', atEnd: '?' },
  stops: { finalMs: 850, atPause: '.', atEnd: '.' },
  bare: { finalMs: 350, atPause: '', atEnd: '' },
} as const satisfies Record<string, Recogniser>;

const CHINESE_MARKS = { ',': '，', '.': '。', '?': '？', '': '' };

/** Recognisers set a question mark where they find one of these in the last clause. */
const SOUNDS_ASKING = new RegExp(
  [
    '[吗呢么]$|[对是好]吧$|没有$|(.)不\\1|还是|怎么|什么|多少|哪|几|谁|有没有',
    "^(?:right|you know|\\w+n['’]t \\w+)$",
    '^(?:(?:so|and|okay|um|then) )*(?:what|how|why|when|where|which|who|(?:can|do|have|did) you)\\b',
  ].join('|'),
  'i',
);

const isChinese = (text: string): boolean => /\p{Script=Han}/u.test(text);

export const wordsOf = (text: string): string => text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '');

/** Reads "? 如果{他不听} /800/ 你{怎么办}". */
export function spokenLine(line: string): SpokenLine {
  const said = line.slice(2);
  const pieces = said.replace(/[{}]/g, '').split(/ \/(\d+)\/ /);
  const parts = pieces.filter((_, at) => at % 2 === 0);
  const marked = [...said.matchAll(/\{(.*?)\}/g)].map(([, words = '']) => words);
  return {
    asks: line.startsWith('?'),
    parts,
    pausesMs: pieces.filter((_, at) => at % 2 === 1).map(Number),
    core: (marked.length > 0 ? marked : parts).map(wordsOf),
  };
}

/** A part of a line as the recogniser finally writes it. */
export function written(part: string, isLast: boolean, { atPause, atEnd }: Recogniser): string {
  if (!atEnd) {
    // Between Chinese characters, a breath still shows as a blank.
    const words = part.replace(/[，。]/g, ' ').replace(/[,.]/g, '');
    return isChinese(part) ? words : words.toLowerCase();
  }
  const asks = SOUNDS_ASKING.test(part.split(/[，。,.] ?/).at(-1) ?? '');
  const mark = isLast ? (asks ? atEnd : '.') : atPause;
  return part + (isChinese(part) ? CHINESE_MARKS[mark] : mark);
}

export function speechMs(part: string): number {
  const ms = isChinese(part) ? 215 * wordsOf(part).length : 340 * part.split(' ').length;
  return Math.max(400, ms);
}
