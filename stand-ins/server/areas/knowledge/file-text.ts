/*
 * Checks an uploaded file against its extension and pulls plain text out of it. contentOfFile
 * picks a format by extension, lets fits look at the bytes, and runs textOf under unlessDamaged: a
 * mismatch is refused with 415, while a damaged file yields empty text.
 */
import { isUtf8 } from 'node:buffer';
import { extname } from 'node:path';
import { strFromU8, unzipSync, unzlibSync } from 'fflate';
import type { Upload } from '../../body';
import { Refusal } from '../../routes';
import type { Content } from './records';

interface Format {
  mimeType: string;
  fits(bytes: Buffer): boolean;
  textOf(bytes: Buffer): string;
}

const WORD_BODY = 'word/document.xml';
const ENTITIES: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

const beginsWith = (mark: string) => (bytes: Buffer) =>
  bytes.toString('latin1', 0, mark.length) === mark;
/**
 * TextDecoder drops a leading byte order mark, which Buffer's toString would keep.
 */
const plain = { fits: isUtf8, textOf: (bytes: Buffer) => new TextDecoder().decode(bytes) };

const FORMATS: Record<string, Format> = {
  '.txt': { mimeType: 'text/plain', ...plain },
  '.md': { mimeType: 'text/markdown', ...plain },
  '.pdf': { mimeType: 'application/pdf', fits: beginsWith('%PDF'), textOf: pdfText },
  '.docx': {
    mimeType: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
    fits: beginsWith('PK'),
    textOf: wordText,
  },
};

/** Refuses a file that isn't what its name says. One that is damaged further in has no text. */
export function contentOfFile({ fileName, bytes }: Upload): Content {
  const format = FORMATS[extname(fileName).toLowerCase()];
  if (!format?.fits(bytes)) throw new Refusal(415, '文件格式不受支持');
  const text = unlessDamaged(() => format.textOf(bytes));
  return {
    question: null,
    answer: null,
    fileName,
    mimeType: format.mimeType,
    byteSize: bytes.length,
    text,
  };
}

function wordText(bytes: Buffer): string {
  const body = unzipSync(bytes, { filter: ({ name }) => name === WORD_BODY })[WORD_BODY];
  // The order matters: paragraph ends become line breaks before the tags go, and entities are
  // decoded last, so that an escaped &lt;b&gt; stays as text instead of being stripped as a tag.
  return (body ? strFromU8(body) : '')
    .replaceAll('</w:p>', '\n')
    .replace(/<[^>]*>/g, '')
    .replace(/&(\w+);/g, (entity, name: string) => ENTITIES[name] ?? entity)
    .trim();
}

/** Only text in the standard fonts, which stands in the file as it is read. The rest counts as a scan. */
function pdfText(bytes: Buffer): string {
  const streams = bytes.toString('latin1').matchAll(/stream\r?\n(.*?)endstream/gs);
  // A stream that doesn't inflate is searched as it stands. Both (Hello) Tj and <48656c6c6f> Tj
  // give the line "Hello"; lines with anything but printable ASCII are dropped.
  return [...streams]
    .map(
      ([, raw = '']) =>
        unlessDamaged(() => strFromU8(unzlibSync(Buffer.from(raw, 'latin1')), true)) || raw,
    )
    .flatMap((page) => [...page.matchAll(/(?:\(([^()]*)\)|<([0-9a-f]*)>)\s*Tj/gi)])
    .map(([, literal, hex = '']) => literal ?? Buffer.from(hex, 'hex').toString('latin1'))
    .filter((line) => /^[ -~]+$/.test(line))
    .join('\n');
}

function unlessDamaged(readText: () => string): string {
  try {
    return readText();
  } catch {
    return '';
  }
}
