import * as v from 'valibot';
import { isRecord } from '#shared/is-record';
import { isCanonicalUuid } from '#shared/uuid';

/** Knowledge operations fail with an error whose message is one of these codes. */
export type KnowledgeCode = `KNOWLEDGE_${Uppercase<string>}`;

export const PROTOCOL_INVALID = 'KNOWLEDGE_PROTOCOL_INVALID';

export function demand(isSound: unknown, code: KnowledgeCode = PROTOCOL_INVALID): asserts isSound {
  if (!isSound) throw new Error(code);
}

export const hasCode = (error: unknown, code: KnowledgeCode): boolean =>
  error instanceof Error && error.message === code;

export function knowledgeObject(value: unknown): Record<string, unknown> {
  demand(isRecord(value));
  return value;
}

/** Gives a copy with the schema's members only. */
export function readAs<Output>(
  schema: v.GenericSchema<unknown, Output>,
  value: unknown,
  code: KnowledgeCode = PROTOCOL_INVALID,
): Output {
  const result = v.safeParse(schema, value, { abortEarly: true });
  demand(result.success, code);
  return result.output;
}

export const isDate = (text: string): boolean => !Number.isNaN(Date.parse(text));
export const textUpTo = (most: number) => v.pipe(v.string(), v.maxLength(most));
export const filledUpTo = (most: number) => v.pipe(textUpTo(most), v.regex(/\S/));
export const wholeFrom = (least: number) => v.pipe(v.number(), v.safeInteger(), v.minValue(least));

export const Identifier = v.custom<string>(isCanonicalUuid);
export const Timestamp = v.pipe(textUpTo(40), v.check(isDate));
