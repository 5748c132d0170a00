import * as v from 'valibot';
import { isTimestamp } from '#shared/time/timestamp';

/** What all readers of the knowledge service's replies check in the same way. */

const IDENTIFIER = /^[a-zA-Z0-9_-]{1,128}$/;

export const KNOWLEDGE_PAGE_SIZE = 30;
export const KNOWLEDGE_NAME_MAX = 160;
/** For a document's title, a file's name and a question. */
export const KNOWLEDGE_TITLE_MAX = 200;
export const KNOWLEDGE_QA_MAX = 5000;
export const KNOWLEDGE_TEXT_MAX = 100_000;
export const KNOWLEDGE_FILE_NAME = /\.(txt|md|pdf|docx)$/i;
export const KNOWLEDGE_FILE_MAX_BYTES = 10 * 1024 * 1024;

/** What goes wrong with knowledge is an error whose message is such a code. */
export type KnowledgeCode = `KNOWLEDGE_${Uppercase<string>}`;

/** Such an id can stand in a path or a query as it is. */
export function knowledgeId(value: unknown): value is string {
  return typeof value === 'string' && IDENTIFIER.test(value);
}

export const identifier = v.custom<string>(knowledgeId);
export const integer = v.pipe(v.number(), v.safeInteger(), v.minValue(0));
export const positiveInteger = v.pipe(integer, v.minValue(1));
export const timestamp = v.pipe(v.string(), v.check(isTimestamp));

export function nullableText(max: number) {
  return v.nullable(v.pipe(v.string(), v.maxLength(max)));
}

/** Text that says something. It is kept as it came, with the blanks around it. */
export function filledText(max: number) {
  return v.pipe(
    v.string(),
    v.maxLength(max),
    v.check((text) => text.trim() !== ''),
  );
}

export function listOf<Item extends v.GenericSchema>(item: Item, max: number) {
  return v.pipe(v.array(item), v.maxLength(max));
}

/** A fresh record of the fields that the schema names. Nothing of a reply that deviates is used. */
export function readReply<Schema extends v.GenericSchema>(
  schema: Schema,
  raw: unknown,
  code?: KnowledgeCode,
): v.InferOutput<Schema> {
  const result = v.safeParse(schema, raw, { abortEarly: true });
  demand(result.success, code);
  return result.output;
}

/** The same for what a caller wants to send. */
export function readInput<Schema extends v.GenericSchema>(
  schema: Schema,
  given: unknown,
): v.InferOutput<Schema> {
  return readReply(schema, given, 'KNOWLEDGE_INPUT_INVALID');
}

/** A record of somebody else, or one that was deleted, is no answer to any question of ours. */
export function demandOwnRecord(raw: unknown, ownerId: string): void {
  readReply(v.object({ ownerId: v.literal(ownerId), deletedAt: v.null() }), raw);
}

/** A page begins behind the cursor that it was asked with, and names its last entry or its end. */
export function demandPaging(
  entries: readonly { id: string }[],
  cursor: string | undefined,
  nextCursor: string | null,
): void {
  demand(allDistinct([cursor, ...entries.map(({ id }) => id)]));
  demand(nextCursor === null || nextCursor === entries.at(-1)?.id);
}

/** For the rules that run across fields. */
export function demand(
  holds: unknown,
  code: KnowledgeCode = 'KNOWLEDGE_PROTOCOL_INVALID',
): asserts holds {
  if (!holds) throw new Error(code);
}

export function allDistinct(values: readonly unknown[]): boolean {
  return new Set(values).size === values.length;
}
