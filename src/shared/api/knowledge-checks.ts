/*
 * Checks the server's answers to knowledge writes field by field before a caller uses them. Each
 * exported function hands the reply and a table of rules to `confirm`, which gives back the same
 * object or throws an ApiFailure with status 201. What the caller already knows, such as an id or
 * an excerpt, has to come back exactly. Fields without a rule aren't looked at and stay in the
 * result.
 */
import { isRecord } from '#shared/is-record';
import { type DocumentKind, VERSION_STATES } from '#shared/knowledge/documents';
import { ApiFailure } from './failure';

type Fields = Record<string, unknown>;
type Rule = (value: unknown) => boolean;

const text: Rule = (value) => typeof value === 'string';
const filled: Rule = (value) => typeof value === 'string' && value.trim() !== '';
/**
 * Null passes, but a field that is left out doesn't: undefined is neither null nor a string.
 */
const optional: Rule = (value) => value === null || typeof value === 'string';
const yesNo: Rule = (value) => typeof value === 'boolean';
/**
 * Number.isInteger takes no strings, NaN or fractions: `from(1)` accepts 1, but not 0, 1.5 or '1'.
 */
const from =
  (least: number): Rule =>
  (value) =>
    Number.isInteger(value) && (value as number) >= least;
const exactly =
  (expected: unknown): Rule =>
  (value) =>
    value === expected;

/**
 * The server has accepted the write, but its answer can't be trusted. Doing it again could do it
 * twice: the caller asks for the state of the operation.
 */
function throwUnconfirmedCommit(): never {
  throw new ApiFailure({ status: 201, body: { message: '提交响应无法确认，请查询原操作状态' } });
}

export const checkKnowledgeBaseReply = (reply: unknown): Fields =>
  confirm(reply, {
    id: filled,
    name: text,
    revision: from(0),
    enabled: yesNo,
    createdAt: filled,
    updatedAt: filled,
  });

export const checkKnowledgeFactReply = (
  reply: unknown,
  versionId: string,
  excerpt: string,
): Fields =>
  confirm(reply, {
    id: filled,
    versionId: exactly(versionId),
    excerpt: exactly(excerpt),
    project: text,
    role: text,
    startedOn: filled,
    confirmedAt: filled,
    endedOn: optional,
    resumeProjectId: optional,
    boundResumeId: optional,
    revokedAt: optional,
  });

/** What became of a question with its answer, or of a file, that was put into a base. */
export function parseCoreIntakeResult(
  reply: unknown,
  baseId: string,
  kind: DocumentKind,
  documentId?: string,
): Fields {
  // Both parts are still unknown here, perhaps undefined; the two calls below check them.
  const { document, version } = confirm(reply, { jobId: optional });
  confirm(document, {
    id: documentId === undefined ? filled : exactly(documentId),
    baseId: exactly(baseId),
    kind: exactly(kind),
    title: text,
    revision: from(0),
    enabled: yesNo,
    currentVersionId: optional,
    createdAt: filled,
    updatedAt: filled,
  });
  confirm(version, {
    id: filled,
    number: from(1),
    state: (state) => VERSION_STATES.some((known) => known === state),
    fileName: optional,
    byteSize: from(0),
    publishedAt: optional,
    createdAt: filled,
    question: optional,
    answer: optional,
    text: optional,
    mimeType: optional,
  });
  return reply as Fields;
}

function confirm(value: unknown, rules: Readonly<Record<string, Rule>>): Fields {
  // The record test comes first, so no rule reads a field of null.
  const isSound =
    isRecord(value) && Object.entries(rules).every(([field, rule]) => rule(value[field]));
  return isSound ? value : throwUnconfirmedCommit();
}
