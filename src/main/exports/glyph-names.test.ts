import { decodePDFRawStream, type PDFContext, PDFDocument, type PDFRawStream } from 'pdf-lib';
import { expect, test } from 'vitest';
import { writePdfAigcLabel } from './aigc-label';
import { nameGlyphsByCharacters } from './glyph-names';

/** What a font's table has become in the file that is saved. */
async function saved(makeTable: (context: PDFContext) => PDFRawStream): Promise<PDFRawStream> {
  const document = await PDFDocument.create();
  const table = document.context.register(makeTable(document.context));
  document.context.register(document.context.obj({ Type: 'Font', ToUnicode: table }));
  const pdf = await writePdfAigcLabel(await document.save(), '{}', nameGlyphsByCharacters);
  return (await PDFDocument.load(pdf)).context.lookup(table) as PDFRawStream;
}

test('a glyph is named by what a résumé says with it, also within a range', async () => {
  const names = `1 begincodespacerange
<0000> <FFFF>
endcodespacerange
7 beginbfchar
<0001> <2F2F>
<0002> <2F3E>
<0003> <2EDA>
<0004> <F9F7>
<0005> <FF21>
<0006> <FB01>
<0007> <D842DFB7>
endbfchar
2 beginbfrange
<0010> <0012> <2EDB>
<0030> <0039> <0030>
endbfrange
`;
  const table = await saved((context) => context.flateStream(names));
  expect(Buffer.from(decodePDFRawStream(table).decode()).toString()).toBe(
    names
      .replace('<2F2F>', '<5de5>')
      .replace('<2F3E>', '<6237>')
      .replace('<2EDA>', '<9875>')
      .replace('<F9F7>', '<7acb>')
      .replace('<2EDB>', '[<98ce> <98de> <98df>]'),
  );
});

test('a table that can’t be read stays as it is', async () => {
  const table = await saved((context) => context.stream('<01> <2F2F>', { Filter: 'Unheard' }));
  expect(table.getContentsString()).toBe('<01> <2F2F>');
});
