import * as v from 'valibot';

/** What all readers of the knowledge service's replies check in the same way. */

const IDENTIFIER = /^[a-zA-Z0-9_-]{1,128}$/;
const TIMESTAMP = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/;

export const KNOWLEDGE_QA_MAX = 5000;
export const KNOWLEDGE_FILE_MAX_BYTES = 10 * 1024 * 1024;

/** What goes wrong with knowledge is an error whose message is such a code. */
export type KnowledgeCode = `KNOWLEDGE_${Uppercase<string>}`;

/** Such an id can stand in a path or a query as it is. */
export function knowledgeId(value: unknown): value is string {
  return typeof value === 'string' && IDENTIFIER.test(value);
}

/** "2025-03-31", and a day that exists. */
export function calendarDate(value: unknown): value is string {
  return typeof value === 'string' && isCanonicalTime(`${value}T00:00:00.000Z`);
}

/** Stricter than a timestamp, which may name 30 February or the hour 24. */
export function isCanonicalTime(time: string): boolean {
  return isTimestamp(time) && new Date(time).toISOString() === time;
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

function isTimestamp(time: string): boolean {
  return TIMESTAMP.test(time) && !Number.isNaN(Date.parse(time));
}
