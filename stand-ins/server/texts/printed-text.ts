import { extractText, getDocumentProxy } from 'unpdf';
import { bullets } from '#shared/resumes/outline';
import { withoutRadicals } from '#shared/text/radicals';

/** Less than 35 Chinese characters hardly fill a line of a page: they are a column, or a list. */
const FULL_LINE_MIN_COLUMNS = 70;

/** How far lines differ that are equally long on paper: letters are narrower or wider. */
const FULL_SHARE = 0.9;

/**
 * Where a Chinese font isn't in the file, its text mostly stands there in Unicode. The library still asks
 * for two tables, and gets such as change nothing. For any other text they would be wrong.
 */
class UnicodeTables {
  #isUnicode = false;

  async fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    this.#isUnicode ||= /^Uni.*-(UCS2|UTF16)-/.test(filename);
    if (!this.#isUnicode) throw new Error(`no table ${filename}`);
    const range = filename.startsWith('Adobe-')
      ? 'beginbfrange <0000> <ffff> <0000> endbfrange'
      : 'begincidrange <0000> <ffff> 0 endcidrange';
    return Buffer.from(`begincodespacerange <0000> <ffff> endcodespacerange ${range}`);
  }
}

/** What a PDF says, line by line as it is printed. */
export async function pdfText(bytes: Buffer): Promise<string> {
  const pdf = await getDocumentProxy(new Uint8Array(bytes), {
    verbosity: 0,
    cMapUrl: '/',
    cMapPacked: false,
    BinaryDataFactory: UnicodeTables,
  });
  try {
    const { text } = await extractText(pdf);
    // Word processors have bullets in a font of their own.
    return withoutRadicals(text.join('\n'))
      .replace(/\p{Co}/gu, '•')
      .trim();
  } finally {
    await pdf.destroy();
  }
}

/** A full line that ends within a sentence goes on in the next one. */
export function withoutLineBreaks(lines: string[], longest = longestOf(lines)): string[] {
  const whole: string[] = [];
  for (const [at, line] of lines.entries()) {
    const before = lines[at - 1] ?? '';
    const gap = /[!-~]$/.test(before) && /^[!-~]/.test(line) ? ' ' : '';
    whole.push(goesOn(before, line, longest) ? `${whole.pop()}${gap}${line}` : line);
  }
  return whole;
}

function goesOn(line: string, next: string, longest: number): boolean {
  const isFull = columnsOf(line) >= Math.max(FULL_LINE_MIN_COLUMNS, longest * FULL_SHARE);
  return isFull && !isListed(next) && !/[。！？；：.!?;:]$/.test(line);
}

/** Behind a bullet or a number. */
export function isListed(line: string): boolean {
  return bullets(line)[0] !== line.trim();
}

export function longestOf(lines: string[]): number {
  return lines.reduce((longest, line) => Math.max(longest, columnsOf(line)), 0);
}

/** A Chinese character is as wide as two letters. */
function columnsOf(line: string): number {
  return line.replace(/\P{ASCII}/gu, '  ').length;
}
