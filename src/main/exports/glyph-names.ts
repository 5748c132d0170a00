import {
  decodePDFRawStream,
  PDFDict,
  type PDFDocument,
  PDFName,
  PDFRawStream,
  PDFRef,
} from 'pdf-lib';
import { withoutRadicals } from '#shared/text/radicals';

/** Signs that are drawn like another one, and below each the one that a Chinese résumé means by it. */
const LOOKALIKES = '㬵‒―〜∕';
const MEANT = '胶–—～／';

/** Old brackets, and ligatures such as "ﬃ". Unicode itself knows what they stand for. */
const SPELLED_OTHERWISE = /[\u2329\u232a\ufb00-\ufb06]/;

/** A line of a font's table: a glyph, or the first and last of several, and the name of the first. */
const ENTRY = /^<(\w+)>(?: <(\w+)>)? <(\w{4})>$/gm;

/**
 * Many fonts draw the radical ⼯ and the character 工 with one glyph, and the printer names it by the
 * radical. Most programs go by that name, and would find no 工程师 in the file.
 */
export function nameGlyphsByCharacters({ context }: PDFDocument): void {
  for (const [, font] of context.enumerateIndirectObjects()) {
    const place = font instanceof PDFDict ? font.get(PDFName.of('ToUnicode')) : undefined;
    const table = context.lookup(place);
    if (!(place instanceof PDFRef && table instanceof PDFRawStream)) continue;
    const names = Buffer.from(decodePDFRawStream(table).decode()).toString('latin1');
    // Not packed again: they are small, and a live interview would have to wait for it.
    context.assign(place, context.stream(names.replace(ENTRY, renamed)));
  }
}

function renamed(entry: string, first: string, last: string | undefined, name: string): string {
  const [from = 0, to = 0, code = 0] = [first, last ?? first, name].map((hex) =>
    Number.parseInt(hex, 16),
  );
  const signs = Array.from({ length: to - from + 1 }, (_, at) => String.fromCharCode(code + at));
  const characters = signs.map(characterOf);
  if (characters.join() === signs.join()) return entry;
  const names = characters.map(
    (character) => `<${Buffer.from(character, 'utf16le').swap16().toString('hex')}>`,
  );
  return entry.replace(/<\w+>$/, names.length > 1 ? `[${names.join(' ')}]` : names.join());
}

function characterOf(sign: string): string {
  const spelled = SPELLED_OTHERWISE.test(sign) ? sign.normalize('NFKC') : withoutRadicals(sign);
  return MEANT[LOOKALIKES.indexOf(sign)] ?? spelled;
}
