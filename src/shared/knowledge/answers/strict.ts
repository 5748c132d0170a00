import * as v from 'valibot';
import { isRecord } from '#shared/base/is-record';
import { isCanonicalUuid } from '#shared/base/uuid';
import { demand, type KnowledgeCode } from '#shared/knowledge/checks';

/** The values of operations. Their ids are UUIDs, and their times may be of any form that parses. */

export const hasCode = (error: unknown, code: KnowledgeCode): boolean =>
  error instanceof Error && error.message === code;

export function knowledgeObject(value: unknown): Record<string, unknown> {
  demand(isRecord(value));
  return value;
}

export const isDate = (text: string): boolean => !Number.isNaN(Date.parse(text));
export const textUpTo = (most: number) => v.pipe(v.string(), v.maxLength(most));

export const Identifier = v.custom<string>(isCanonicalUuid);
export const Timestamp = v.pipe(textUpTo(40), v.check(isDate));
