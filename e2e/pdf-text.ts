import { decodePDFRawStream, PDFDict, PDFName, type PDFPage, PDFRawStream } from 'pdf-lib';

/** A change of font; glyphs by their numbers. */
const OPERATORS = /\/(\w+) [\d.]+ Tf|<([\dA-F]+)> ?Tj/g;

/**
 * What a page that Chromium has printed says, without its blanks. Like most programs, it goes by the
 * names that the fonts give their glyphs, and overlooks what the page adds where those are wrong.
 */
export function textOfPage({ node, doc }: PDFPage): string {
  const read = (stream: unknown): string => {
    if (!(stream instanceof PDFRawStream)) return '';
    return Buffer.from(decodePDFRawStream(stream).decode()).toString('latin1');
  };
  const fonts = node.Resources()?.lookup(PDFName.of('Font'), PDFDict);
  const content = read(doc.context.lookup(node.get(PDFName.of('Contents'))));

  let characters = new Map<string, string>();
  let text = '';
  for (const [, font, glyphs = ''] of content.matchAll(OPERATORS)) {
    if (font) {
      const table = fonts?.lookup(PDFName.of(font), PDFDict).lookup(PDFName.of('ToUnicode'));
      characters = charactersByGlyph(read(table));
    }
    const [{ length: digits } = '0000'] = characters.keys();
    for (let at = 0; at < glyphs.length; at += digits) {
      text += characters.get(glyphs.slice(at, at + digits)) ?? '';
    }
  }
  return text.replace(/\s/g, '');
}

/** A line of the table names one glyph, or several by a list or by the character of the first. */
function charactersByGlyph(table: string): Map<string, string> {
  const characters = new Map<string, string>();
  const lines = table.split('endcodespacerange')[1]?.matchAll(/^<(\w+)>(?: <(\w+)>)? \[?(<.+>)/gm);
  for (const [, first = '', last = first, listed = ''] of lines ?? []) {
    const names = listed.match(/\w+/g) ?? [];
    const [from, to] = [Number.parseInt(first, 16), Number.parseInt(last, 16)];
    for (let glyph = from; glyph <= to; glyph++) {
      const number = glyph.toString(16).toUpperCase().padStart(first.length, '0');
      const next = Number.parseInt(names[0] ?? '', 16) + glyph - from;
      const name = names[glyph - from] ?? next.toString(16).padStart(4, '0');
      characters.set(number, Buffer.from(name, 'hex').swap16().toString('utf16le'));
    }
  }
  return characters;
}
