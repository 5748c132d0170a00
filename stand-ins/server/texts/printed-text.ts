import { extractTextItems, getDocumentProxy, type StructuredTextItem } from 'unpdf';
import { RESUME_PDF_AI_NOTICE } from '#shared/resumes/pdf-file';
import { withoutRadicals } from '#shared/text/radicals';
import { type PrintedLine, wholeLines } from './whole-lines';

/** Where a page tells its number. */
const PAGE_NUMBER = /^(第 ?\d+ ?页.*|page \d+.{0,9}|\d\d? ?\/ ?\d\d?)$/i;

/** In characters. The blanks between words are narrower, also in lines that fill their column. */
const CELL_GAP = 1.5;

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

/** What a PDF says, a line for each of its paragraphs. */
export async function pdfText(bytes: Buffer): Promise<string> {
  const pdf = await getDocumentProxy(new Uint8Array(bytes), {
    verbosity: 0,
    cMapUrl: '/',
    cMapPacked: false,
    BinaryDataFactory: UnicodeTables,
  });
  try {
    const { items } = await extractTextItems(pdf);
    const pages = items.map(async (ofPage, at) => {
      const [left = 0, , right = 0] = (await pdf.getPage(at + 1)).view;
      return { width: right - left, lines: linesOf(ofPage) };
    });
    return wholeLines(await Promise.all(pages)).join('\n');
  } finally {
    await pdf.destroy();
  }
}

function linesOf(items: StructuredTextItem[]): PrintedLine[] {
  const lines: PrintedLine[] = [];
  let line: PrintedLine | undefined;
  for (const { str, x, y, width, fontSize, hasEOL } of items) {
    if (str.trim()) {
      // A title in slanted Chinese letters has no end of line before it.
      if (line && Math.abs(y - line.y) > fontSize) {
        lines.push(line);
        line = undefined;
      }
      line ??= { text: '', left: x, start: x, right: x, y, size: 0 };
      if (x - line.right > CELL_GAP * fontSize) line.start = x;
      line.right = x + width;
      line.size = Math.max(line.size, fontSize);
    }
    if (line) line.text += str;
    if (line && hasEOL) {
      lines.push(line);
      line = undefined;
    }
  }
  if (line) lines.push(line);
  return lines
    .map((one) => ({ ...one, text: readable(one.text) }))
    .filter(({ text }) => text !== RESUME_PDF_AI_NOTICE && !PAGE_NUMBER.test(text));
}

/** Word processors have bullets in a font of their own. */
function readable(text: string): string {
  return withoutRadicals(text)
    .replace(/\p{Co}/gu, '•')
    .trim();
}
