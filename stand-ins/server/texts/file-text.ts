import { isUtf8 } from 'node:buffer';
import { extname } from 'node:path';
import { strFromU8, unzipSync } from 'fflate';
import type { Upload } from '../body';
import { pdfText } from './printed-text';

type NamedBytes = Pick<Upload, 'fileName' | 'bytes'>;

interface Format {
  mimeType: string;
  fits(bytes: Buffer): boolean;
  textOf(bytes: Buffer): string | Promise<string>;
}

const WORD_BODY = 'word/document.xml';
const ENTITIES: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

const beginsWith = (mark: string) => (bytes: Buffer) =>
  bytes.toString('latin1', 0, mark.length) === mark;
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

/**
 * What a file says, line by line; nothing where it is a scan or of another format. It throws where the file
 * is damaged or asks for a password.
 */
export async function textOfFile(file: NamedBytes): Promise<string> {
  return (await formatOf(file)?.textOf(file.bytes)) ?? '';
}

/** Nothing where a file isn't what its name says. */
export function mimeTypeOf(file: NamedBytes): string | undefined {
  return formatOf(file)?.mimeType;
}

function formatOf({ fileName, bytes }: NamedBytes): Format | undefined {
  const format = FORMATS[extname(fileName).toLowerCase()];
  return format?.fits(bytes) ? format : undefined;
}

function wordText(bytes: Buffer): string {
  const body = unzipSync(bytes, { filter: ({ name }) => name === WORD_BODY })[WORD_BODY];
  if (!body) throw new Error('the document has no text');
  return (
    strFromU8(body)
      // What stands in a text box stands there once more, for older programs.
      .split(/<\/?mc:Fallback>/)
      .filter((_, at) => at % 2 === 0)
      .join('')
      // Where a picture stands, what a link opens and what was deleted is no text of the page.
      .replace(/>[^<>]+<(?!\/w:t>)/g, '><')
      // Short cells share the line of their row. A cell of several paragraphs is a column of a page.
      .replace(/<w:tc[ >].*?<\/w:tc>/gs, (cell) => {
        const paragraphs = cell.split('</w:p>');
        return paragraphs.length > 2 ? cell : paragraphs.join('\t');
      })
      .replace(/<w:tab\/>/g, '\t')
      .replace(/<\/w:(?:p|tr)>|<w:br\/>/g, '\n')
      .replace(/<[^>]*>/g, '')
      .replace(/&(\w+);/g, (entity, name: string) => ENTITIES[name] ?? entity)
      .trim()
  );
}
