const MARKER = '【参考原文】';
export const REFERENCES_HEADER = `${MARKER}以下摘录经系统逐字核对，出自本场所选资料。`;
const QUOTE_LINE = /^- 「(.+)」\[(K[1-9]\d{0,2})\]$/;

/** A quotation under an answer. */
export interface AnswerReference {
  /** K1 to K999; empty for a quotation of the résumé. */
  label: string;
  quote: string;
  meta?: string;
  resume?: true;
}

export function parseQuoteLine(line: string): AnswerReference | undefined {
  const [, quote, label] = QUOTE_LINE.exec(line) ?? [];
  return quote && label ? { label, quote } : undefined;
}

/** Takes the block of verified quotations off an answer's end. A damaged block stays in the text. */
export function splitAnswerReferences(text: string): {
  body: string;
  references: AnswerReference[];
} {
  const at = text.lastIndexOf(`\n\n${MARKER}`);
  const [header, ...lines] = at < 0 ? [] : text.slice(at + 2).split('\n');
  const references = lines.flatMap((line) => parseQuoteLine(line) ?? []);
  const isBlock =
    header === REFERENCES_HEADER && lines.length > 0 && references.length === lines.length;
  return isBlock ? { body: text.slice(0, at), references } : { body: text, references: [] };
}
