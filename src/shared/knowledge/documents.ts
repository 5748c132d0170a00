/*
 * Parses replies about documents, their versions and the jobs that process them. Schemas first
 * reduce a raw value to a fresh record of known fields; then come the rules that run across fields
 * and the comparison with what the caller asked for. A document nested in a reply stays unknown in
 * the outer schema, because parseManagedDocument needs the raw record to check its owner and
 * deletion. The first broken rule throws, so a caller gets a complete result or none.
 */
import * as v from 'valibot';
import {
  allDistinct,
  demand,
  demandOwnRecord,
  demandPaging,
  filledText,
  identifier,
  integer,
  KNOWLEDGE_FILE_MAX_BYTES,
  KNOWLEDGE_PAGE_SIZE,
  KNOWLEDGE_QA_MAX,
  KNOWLEDGE_TEXT_MAX,
  KNOWLEDGE_TITLE_MAX,
  listOf,
  nullableText,
  positiveInteger,
  readReply,
  timestamp,
} from './checks';

/** Above every version number that the server can store. */
const NO_VERSION_LIMIT = 2 ** 31;

/**
 * isSettled and isDeleted sort these states; UPLOADING, QUEUED and PROCESSING belong to neither. A
 * new state has to be weighed in both.
 */
const VERSION_STATES = [
  'UPLOADING',
  'QUEUED',
  'PROCESSING',
  'READY',
  'FAILED',
  'CANCELED',
  'DELETING',
  'DELETED',
] as const;

export const documentKind = v.picklist(['QA', 'FILE']);
const versionState = v.picklist(VERSION_STATES);
const byteSize = v.pipe(integer, v.maxValue(KNOWLEDGE_FILE_MAX_BYTES));

/**
 * baseId needs no pattern of its own, since parseManagedDocument compares it with the expected
 * one.
 */
const managedDocument = v.object({
  id: identifier,
  baseId: v.string(),
  kind: documentKind,
  title: filledText(KNOWLEDGE_TITLE_MAX),
  /** What the next change of the document has to name as the one it expects. */
  revision: integer,
  enabled: v.boolean(),
  currentVersionId: v.nullable(identifier),
  createdAt: timestamp,
  updatedAt: timestamp,
});

/**
 * A range of `text` in UTF-16 units, with `end` behind its last unit. The schema cannot compare
 * the two ends; parseIntakeResult does. `page` may be absent but not null.
 */
const sourceSection = v.object({
  start: integer,
  end: integer,
  page: v.exactOptional(positiveInteger),
});

/**
 * Which of the nullable fields must be filled depends on the document's kind, which is not known
 * here. holdsPair and holdsFile decide that later.
 */
const intakeVersion = v.object({
  id: identifier,
  number: positiveInteger,
  state: versionState,
  question: nullableText(KNOWLEDGE_TITLE_MAX),
  answer: nullableText(KNOWLEDGE_QA_MAX),
  text: nullableText(KNOWLEDGE_TEXT_MAX),
  sourceSections: v.nullable(listOf(sourceSection, KNOWLEDGE_TEXT_MAX)),
  parserVersion: nullableText(200),
  fileName: nullableText(KNOWLEDGE_TITLE_MAX),
  mimeType: nullableText(100),
  byteSize,
  publishedAt: v.nullable(timestamp),
  createdAt: timestamp,
});

const intakeResult = v.object({
  document: v.unknown(),
  version: intakeVersion,
  jobId: v.nullable(identifier),
});

const intakeJob = v.object({
  id: v.string(),
  versionId: v.string(),
  state: versionState,
  attempts: integer,
  stage: v.picklist(['PARSE', 'INDEX']),
  errorCode: v.nullable(v.pipe(v.string(), v.regex(/^[A-Z0-9_]{1,100}$/))),
  updatedAt: timestamp,
});

/**
 * Picked from intakeVersion, so a summary and a full version keep the same limits.
 */
const versionSummary = v.pick(intakeVersion, [
  'id',
  'number',
  'state',
  'fileName',
  'byteSize',
  'publishedAt',
  'createdAt',
]);

/**
 * Read from the same raw entry as the document itself, because managedDocument drops the two
 * versions.
 */
const listedVersions = v.object({
  kind: documentKind,
  currentVersion: v.nullable(versionSummary),
  latestVersion: v.nullable(versionSummary),
});

const documentPage = v.object({
  protocolVersion: v.literal(1),
  list: listOf(v.unknown(), KNOWLEDGE_PAGE_SIZE),
  nextCursor: v.nullable(identifier),
});

const versionPage = v.object({
  protocolVersion: v.literal(1),
  document: v.unknown(),
  versions: listOf(versionSummary, KNOWLEDGE_PAGE_SIZE),
  nextBeforeNumber: v.nullable(positiveInteger),
});

/** A question with its answer, typed by the user, or an uploaded file. */
export type DocumentKind = v.InferOutput<typeof documentKind>;
export type VersionState = v.InferOutput<typeof versionState>;
export type ManagedDocument = v.InferOutput<typeof managedDocument>;
export type IntakeVersion = v.InferOutput<typeof intakeVersion>;
export type IntakeJob = v.InferOutput<typeof intakeJob>;
export type VersionSummary = v.InferOutput<typeof versionSummary>;

/** What the caller asked about: a well-formed reply about anything else is refused too. */
export interface DocumentExpectation {
  baseId: string;
  kind: DocumentKind;
  documentId?: string;
  versionId?: string;
}

export type ExpectedDocument = DocumentExpectation & { documentId: string };
export type ExpectedVersion = Required<DocumentExpectation>;

export interface IntakeResult {
  document: ManagedDocument;
  version: IntakeVersion;
  /** The job that processes the version. */
  jobId: string | null;
}

export interface DocumentListEntry extends ManagedDocument {
  currentVersion: VersionSummary | null;
  latestVersion: VersionSummary | null;
}

export interface DocumentPage {
  protocolVersion: 1;
  list: DocumentListEntry[];
  nextCursor: string | null;
}

export interface DocumentVersionPage {
  protocolVersion: 1;
  document: ManagedDocument;
  versions: VersionSummary[];
  nextBeforeNumber: number | null;
}

/** Whether the work on a version is over, for better or worse. */
export function isSettled(state: VersionState | null): boolean {
  // Versions that are being deleted or are gone do not count as settled, and neither does null.
  return state === 'READY' || state === 'FAILED' || state === 'CANCELED';
}

/** Whether answers draw on this version. Only then can a passage of it be marked. */
export function isInUse({ document, version }: IntakeResult): boolean {
  return document.enabled && document.currentVersionId === version.id && version.state === 'READY';
}

export function parseManagedDocument(
  raw: unknown,
  ownerId: string,
  expected: DocumentExpectation,
): ManagedDocument {
  // Has to come from the raw value, as the parsed document no longer has an owner.
  demandOwnRecord(raw, ownerId);
  const document = readReply(managedDocument, raw);
  demand(document.baseId === expected.baseId && document.kind === expected.kind);
  // Without an expected id the document is compared with itself and passes.
  demand(document.id === (expected.documentId ?? document.id));
  return document;
}

export function parseIntakeResult(
  raw: unknown,
  ownerId: string,
  expected: DocumentExpectation,
): IntakeResult {
  const { document, version, jobId } = readReply(intakeResult, raw);
  demand(version.id === (expected.versionId ?? version.id) && !isDeleted(version));
  demand(expected.kind === 'QA' ? holdsPair(version) : holdsFile(version));
  const { text, sourceSections } = version;
  // An empty list is truthy, so it needs a text as well.
  if (sourceSections) {
    demand(text !== null);
    // With the text "abcd", 0 to 4 passes, while 0 to 5 reaches past the end and 2 to 2 is empty.
    demand(sourceSections.every(({ start, end }) => start < end && end <= text.length));
  }
  return { document: parseManagedDocument(document, ownerId, expected), version, jobId };
}

export function parseIntakeJob(raw: unknown, jobId: string, versionId: string): IntakeJob {
  const job = readReply(intakeJob, raw);
  // The schema takes both ids as plain strings because this comparison is stricter than a pattern.
  demand(job.id === jobId && job.versionId === versionId);
  return job;
}

/** `cursor` is what the request was sent with; none for the first page. */
export function parseDocumentPage(
  raw: unknown,
  ownerId: string,
  baseId: string,
  cursor?: string,
): DocumentPage {
  const page = readReply(documentPage, raw);
  const list = page.list.map((entry) => parseListEntry(entry, ownerId, baseId));
  // Runs on the parsed list, whose ids are known to be well formed by now.
  demandPaging(list, cursor, page.nextCursor);
  return { ...page, list };
}

/** Versions come newest first, all below the number `before` that the request was sent with. */
export function parseDocumentVersionPage(
  raw: unknown,
  ownerId: string,
  expected: DocumentExpectation,
  before = NO_VERSION_LIMIT,
): DocumentVersionPage {
  const page = readReply(versionPage, raw);
  const { versions, nextBeforeNumber } = page;
  const document = parseManagedDocument(page.document, ownerId, expected);
  for (const [index, version] of versions.entries()) {
    // The first version is compared with `before`, each later one with its predecessor. Below 5,
    // the numbers 4 and 2 pass, but 5 or a second 4 does not.
    demand(version.number < (versions[index - 1]?.number ?? before) && !isDeleted(version));
    // The current version need not be on this page; if it is, it must be READY.
    demand(version.id !== document.currentVersionId || version.state === 'READY');
  }
  // Falling numbers do not rule out that two versions share an id.
  demand(allDistinct(versions.map(({ id }) => id)));
  // On an empty page at(-1) gives undefined, so only null passes there.
  demand(nextBeforeNumber === null || nextBeforeNumber === versions.at(-1)?.number);
  return { ...page, document };
}

function parseListEntry(raw: unknown, ownerId: string, baseId: string): DocumentListEntry {
  // A list mixes both kinds, so the kind that the document is expected to have is taken from the
  // entry itself.
  const { kind, currentVersion: current, latestVersion: latest } = readReply(listedVersions, raw);
  const document = parseManagedDocument(raw, ownerId, { baseId, kind });
  // Both sides must name the same version or both be null.
  demand((current?.id ?? null) === document.currentVersionId);
  // Without a current version nothing is demanded of the latest one, which may be null.
  if (current) {
    demand(current.state === 'READY' && latest && latest.number >= current.number);
    // Equal numbers must mean the same version: current 3 and latest 3 need one id, while a latest
    // 4 is simply newer.
    demand(latest.number > current.number || latest.id === current.id);
  }
  return { ...document, currentVersion: current, latestVersion: latest };
}

function isDeleted({ state }: { state: VersionState }): boolean {
  return state === 'DELETING' || state === 'DELETED';
}

function holdsPair({ question, answer, fileName, mimeType }: IntakeVersion): boolean {
  if (!question?.trim() || !answer?.trim()) return false;
  // The schema limits each field alone, which would allow 200 + 5000 characters; together they may
  // have 5000.
  const fits = question.length + answer.length <= KNOWLEDGE_QA_MAX;
  return fits && fileName === null && mimeType === null;
}

function holdsFile({ question, answer, fileName, mimeType }: IntakeVersion): boolean {
  // The name and the type only have to be non-empty, so a name of blanks passes.
  return question === null && answer === null && Boolean(fileName && mimeType);
}
