/*
 * Runs a font's character table through the whole way of saving a PDF, then compares it with the
 * same text in which the expected names are replaced.
 */
import { decodePDFRawStream, PDFDocument, type PDFRawStream } from 'pdf-lib';
import { expect, test } from 'vitest';
import { writePdfAigcLabel } from './aigc-label';
import { nameGlyphsByCharacters } from './glyph-names';

// The rows not replaced below must stay as they are: <D842DFB7> has eight digits where the pattern
// takes four. The range from 2EDB covers three signs whose characters don't follow each other, so
// it needs a list of names.
test('a glyph is named by what a résumé says with it, also within a range', async () => {
  const names = `1 begincodespacerange
<0000> <FFFF>
endcodespacerange
10 beginbfchar
<0001> <2F2F>
<0002> <2F3E>
<0003> <2EDA>
<0004> <FB03>
<0005> <F9F7>
<0006> <9751>
<0007> <FF21>
<0008> <D842DFB7>
<0009> <2012>
<000A> <2EF1>
endbfchar
2 beginbfrange
<0010> <0012> <2EDB>
<0030> <0039> <0030>
endbfrange
`;
  const document = await PDFDocument.create();
  const { context } = document;
  const table = context.register(context.flateStream(names));
  context.register(context.obj({ Type: 'Font', ToUnicode: table }));
  const pdf = await writePdfAigcLabel(await document.save(), '{}', nameGlyphsByCharacters);

  // The new table takes over the old one's reference, so it is found under that.
  const saved = (await PDFDocument.load(pdf)).context.lookup(table) as PDFRawStream;
  expect(Buffer.from(decodePDFRawStream(saved).decode()).toString()).toBe(
    names
      .replace('<2F2F>', '<5de5>')
      .replace('<2F3E>', '<6237>')
      .replace('<2EDA>', '<9875>')
      .replace('<FB03>', '<006600660069>')
      .replace('<2012>', '<2013>')
      .replace('<2EF1>', '<9f9c>')
      .replace('<2EDB>', '[<98ce> <98de> <98df>]'),
  );
});
