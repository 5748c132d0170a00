import { decodePDFRawStream, PDFDict, PDFName, type PDFPage, PDFRawStream } from 'pdf-lib';

/** A change of font; a glyph that several characters share, with the one that is meant; other glyphs. */
const OPERATORS = /\/(\w+) [\d.]+ Tf|ActualText <FEFF(\w+)>.*?EMC|<([\dA-F]+)> ?Tj/gs;

/** What a page that Chromium has printed says, without its blanks. It writes glyphs by their numbers. */
export function textOfPage({ node, doc }: PDFPage): string {
  const read = (stream: unknown): string => {
    if (!(stream instanceof PDFRawStream)) return '';
    return Buffer.from(decodePDFRawStream(stream).decode()).toString('latin1');
  };
  const fonts = node.Resources()?.lookup(PDFName.of('Font'), PDFDict);
  const content = read(doc.context.lookup(node.get(PDFName.of('Contents'))));

  let characters = new Map<string, string>();
  let text = '';
  for (const [, font, spelled, glyphs = ''] of content.matchAll(OPERATORS)) {
    if (spelled) text += Buffer.from(spelled, 'hex').swap16().toString('utf16le');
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

/** A line of the table names one glyph, or a range of them, and then the character of the first. */
function charactersByGlyph(table: string): Map<string, string> {
  const characters = new Map<string, string>();
  const lines = table.split('endcodespacerange')[1]?.matchAll(/^<(\w+)>(?: <(\w+)>)? <(\w{4})/gm);
  for (const [, first = '', last = first, character = ''] of lines ?? []) {
    const [from, to] = [Number.parseInt(first, 16), Number.parseInt(last, 16)];
    for (let glyph = from; glyph <= to; glyph++) {
      const name = glyph.toString(16).toUpperCase().padStart(first.length, '0');
      characters.set(name, String.fromCharCode(Number.parseInt(character, 16) + glyph - from));
    }
  }
  return characters;
}
