/*
 * Checks the label's exact text, the values it refuses, and how it gets into a PDF. The PDFs are
 * made in memory and read back, so the tests compare what a reader of the saved bytes would find.
 */
import { PDFDict, PDFDocument } from 'pdf-lib';
import { expect, test } from 'vitest';
import { buildAigcLabel, serializeAigcLabel, writePdfAigcLabel } from './aigc-label';

/**
 * Without updateMetadata: false, pdf-lib would enter a producer and dates of its own, and no
 * document here would be silent about itself.
 */
async function onePage(describe?: (document: PDFDocument) => void): Promise<Uint8Array> {
  const document = await PDFDocument.create({ updateMetadata: false });
  document.addPage();
  describe?.(document);
  return document.save();
}

/**
 * Values stay in their PDF spelling, so a hex string shows as <7b7d>, the two bytes of "{}".
 */
async function informationIn(pdf: Uint8Array): Promise<Record<string, string>> {
  const { context } = await PDFDocument.load(pdf, { updateMetadata: false });
  const entries = context.lookup(context.trailerInfo.Info, PDFDict).entries();
  return Object.fromEntries(entries.map(([name, value]) => [name.decodeText(), String(value)]));
}

test('a label is compact JSON with its seven members in order', () => {
  expect(serializeAigcLabel(buildAigcLabel({ producer: 'A"C', produceId: '123' }))).toBe(
    String.raw`{"Label":"1","ContentProducer":"A\"C","ProduceID":"123","ReservedCode1":"","ContentPropagator":"A\"C","PropagateID":"123","ReservedCode2":""}`,
  );
});

// Both values of the second label are wrong, and the error names ContentProducer because the keys
// are checked in order. A space fails there, being outside the visible range.
test('what is no visible ASCII gets into no label', async () => {
  const empty = buildAigcLabel({ producer: '', produceId: '' });
  expect(() => buildAigcLabel({ producer: 'A B', produceId: '一' })).toThrow(
    'AIGC_INVALID_VALUE:ContentProducer',
  );
  expect(() => serializeAigcLabel({ ...empty, PropagateID: '\n' })).toThrow(
    'AIGC_INVALID_VALUE:PropagateID',
  );
  await expect(writePdfAigcLabel(await onePage(), '标识')).rejects.toThrow('AIGC_LABEL_NOT_ASCII');
});

test('a document keeps what it says of itself, and has one label that a scan finds', async () => {
  const plain = await onePage((document) => {
    document.setTitle('简历');
    document.setProducer('a printer');
  });
  // Labelled twice, so that the second label has to replace the first.
  const labelled = await writePdfAigcLabel(await writePdfAigcLabel(plain, 'old'), '{}');
  expect(await informationIn(labelled)).toEqual({
    ...(await informationIn(plain)),
    AIGC: '<7b7d>',
  });
  // Looks at the raw bytes, where a label inside a compressed object stream wouldn't be found.
  expect(Buffer.from(labelled).includes('/AIGC <7b7d>')).toBe(true);
});

test('a document that says nothing of itself gets the label alone', async () => {
  const labelled = await writePdfAigcLabel(await onePage(), '{}');
  expect(await informationIn(labelled)).toEqual({ AIGC: '<7b7d>' });
});
