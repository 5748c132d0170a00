import { PDFDict, PDFDocument, PDFHexString, PDFName } from 'pdf-lib';
import { AIGC_KEYS, type AigcKey, type AigcMetadata, aigcFields } from '#shared/aigc/metadata';

const AIGC_INFO_KEY = 'AIGC';
const VISIBLE_ASCII = /^[\x21-\x7e]*$/;
const PRINTABLE_ASCII = /^[\x20-\x7e]+$/;

class AigcValueError extends Error {
  override readonly name = 'AigcValueError';
  readonly key: AigcKey;

  constructor(key: AigcKey) {
    super(`AIGC_INVALID_VALUE:${key}`);
    this.key = key;
  }
}

function isAigcValue(value: unknown): boolean {
  return typeof value === 'string' && VISIBLE_ASCII.test(value);
}

function checked(label: AigcMetadata): AigcMetadata {
  const wrong = AIGC_KEYS.find((key) => !isAigcValue(label[key]));
  if (wrong) throw new AigcValueError(wrong);
  return label;
}

/** Fails for a value that a label can't hold: a PDF goes to others, and is labelled right or not made. */
export function buildAigcLabel(of: { producer: string; produceId: string }): AigcMetadata {
  return checked(aigcFields(of.producer, of.produceId));
}

export function serializeAigcLabel(label: AigcMetadata): string {
  return JSON.stringify(checked(label), [...AIGC_KEYS]);
}

/**
 * The same document with the label among its information; all else of that stays as it is. Other
 * changes to the document are handed in, since reading it twice would take twice as long.
 */
export async function writePdfAigcLabel(
  pdf: Uint8Array,
  labelJson: string,
  mend?: (document: PDFDocument) => void,
): Promise<Uint8Array> {
  if (!PRINTABLE_ASCII.test(labelJson)) throw new Error('AIGC_LABEL_NOT_ASCII');
  const document = await PDFDocument.load(pdf, { updateMetadata: false });
  mend?.(document);
  const label = PDFHexString.of(Buffer.from(labelJson, 'ascii').toString('hex'));
  informationOf(document).set(PDFName.of(AIGC_INFO_KEY), label);
  // Inside an object stream the label would be hidden from whoever only scans the file.
  return document.save({ useObjectStreams: false });
}

function informationOf({ context }: PDFDocument): PDFDict {
  const found = context.lookup(context.trailerInfo.Info);
  if (found instanceof PDFDict) return found;
  const made = context.obj({});
  context.trailerInfo.Info = context.register(made);
  return made;
}
