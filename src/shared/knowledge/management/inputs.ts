/*
 * Holds the schemas that input passes before the client builds a call or writes to its journal.
 * Some bound a single value, others tie members together, such as a document and its revision or a
 * question and its answer. The input types are derived from the schemas, so a change to a schema
 * reaches the callers when types are checked.
 */
import * as v from 'valibot';
import {
  filledText,
  identifier,
  integer,
  KNOWLEDGE_FILE_MAX_BYTES,
  KNOWLEDGE_FILE_NAME,
  KNOWLEDGE_NAME_MAX,
  KNOWLEDGE_QA_MAX,
  KNOWLEDGE_TITLE_MAX,
  positiveInteger,
} from '../checks';
import { documentKind } from '../documents';

/** What the knowledge service takes. Members go to it in the order in which they stand here. */

const baseName = filledText(KNOWLEDGE_NAME_MAX);

export const newBase = v.object({ name: baseName, operationId: identifier });

/**
 * The revision alone is no change, so a name or a switch has to come with it. Setting enabled to
 * false counts, because the check looks for undefined and not for a falsy value.
 */
export const baseChange = v.pipe(
  v.object({
    expectedRevision: integer,
    name: v.optional(baseName),
    enabled: v.optional(v.boolean()),
  }),
  v.check(({ name, enabled }) => name !== undefined || enabled !== undefined),
);

export const documentChange = v.pipe(
  v.object({
    expectedRevision: integer,
    title: v.optional(filledText(KNOWLEDGE_TITLE_MAX)),
    enabled: v.optional(v.boolean()),
  }),
  v.check(({ title, enabled }) => title !== undefined || enabled !== undefined),
);

export const documentQuery = v.object({
  search: v.optional(v.pipe(v.string(), v.maxLength(KNOWLEDGE_TITLE_MAX))),
  cursor: v.optional(identifier),
});

/**
 * The upper bound is 2,147,483,647, the largest signed 32-bit integer.
 */
export const beforeNumber = v.optional(v.pipe(positiveInteger, v.maxValue(2 ** 31 - 1)));

export const expectation = v.object({
  baseId: identifier,
  kind: documentKind,
  documentId: v.optional(identifier),
  versionId: v.optional(identifier),
});

/** With a document, the write makes its next version, from the revision that the person saw. */
export const intake = v.pipe(
  v.object({
    operationId: identifier,
    documentId: v.optional(identifier),
    expectedRevision: v.optional(integer),
  }),
  v.check((given) => (given.documentId === undefined) === (given.expectedRevision === undefined)),
);

/**
 * Question and answer share one limit besides their own, so an answer of full length leaves no
 * room for even a short question.
 */
export const pair = v.pipe(
  v.object({ question: filledText(KNOWLEDGE_TITLE_MAX), answer: filledText(KNOWLEDGE_QA_MAX) }),
  v.check(({ question, answer }) => question.length + answer.length <= KNOWLEDGE_QA_MAX),
);

export const fileSize = v.pipe(positiveInteger, v.maxValue(KNOWLEDGE_FILE_MAX_BYTES));

/**
 * Beyond the pattern, slashes, backslashes, DEL and characters below the space are refused, which
 * keeps folders and control characters out of the name.
 */
export const fileName = v.pipe(
  v.string(),
  v.maxLength(KNOWLEDGE_TITLE_MAX),
  v.regex(KNOWLEDGE_FILE_NAME),
  v.check((name) => [...name].every((one) => one >= ' ' && !'/\\\x7f'.includes(one))),
);

export type BaseChange = v.InferInput<typeof baseChange>;
export type DocumentChange = v.InferInput<typeof documentChange>;
export type DocumentQuery = v.InferInput<typeof documentQuery>;
export type Intake = v.InferInput<typeof intake>;
export type Pair = v.InferInput<typeof pair>;
