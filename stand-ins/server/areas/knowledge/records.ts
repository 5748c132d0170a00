import { randomUUID } from 'node:crypto';
import type { ManagedBase } from '#shared/knowledge/bases';
import { KNOWLEDGE_PAGE_SIZE, KNOWLEDGE_TEXT_MAX } from '#shared/knowledge/checks';
import {
  type IntakeJob,
  type IntakeVersion,
  isSettled,
  type ManagedDocument,
} from '#shared/knowledge/documents';
import type { StoredFact } from '#shared/knowledge/facts';
import type { Pair } from '#shared/knowledge/management/inputs';
import { wireTime } from '../../clock';
import type { Owned } from '../../owned';
import type { Caller } from '../../people/sessions';
import { type Call, Refusal } from '../../routes';
import type { World } from '../../world';

export const LIMITS = {
  bases: 3,
  qa: 200,
  files: 30,
  bytes: 52_428_800,
  characters: 2_000_000,
  qaCharacters: 5_000,
  personalFacts: 100,
};

/** Counted from the moment at which a version was queued. */
const TAKEN_UP_MS = 800;
export const PROCESSED_MS = 2500;

/** What is deleted is forgotten, so the records that are there say that they aren't. */
type Kept<Item> = Owned<Item> & { deletedAt: null };
export type StoredBase = Kept<ManagedBase>;
export type StoredDocument = Kept<ManagedDocument>;

/** What was sent, and the text that processing will find in it. */
export interface Content
  extends Pick<IntakeVersion, 'question' | 'answer' | 'fileName' | 'mimeType' | 'byteSize'> {
  text: string;
}

export interface StoredVersion {
  readonly id: string;
  readonly ownerId: string;
  readonly document: StoredDocument;
  readonly number: number;
  readonly content: Content;
  readonly createdAt: string;
  state: IntakeVersion['state'];
  publishedAt: string | null;
  readonly job: Pick<IntakeJob, 'id' | 'attempts' | 'errorCode'> & { queuedAtMs: number };
}

export interface Knowledge {
  bases: StoredBase[];
  /** These three are newest first. */
  documents: StoredDocument[];
  versions: StoredVersion[];
  facts: StoredFact[];
  /** By owner and operation id, what a write has made. It is remembered when that is deleted. */
  readonly operations: Map<string, { kind: 'BASE' | 'VERSION' | 'FACT'; id: string }>;
  /** By session, the versions that were in use when it began. */
  readonly selections: Map<string, string[]>;
}

export function newRecord(ownerId: string, nowMs: number) {
  const at = wireTime(nowMs);
  return {
    id: randomUUID(),
    ownerId,
    revision: 0,
    enabled: true,
    createdAt: at,
    updatedAt: at,
    deletedAt: null,
  };
}

export function contentOfPair({ question, answer }: Pair): Content {
  const text = `${question}\n${answer}`;
  return {
    question,
    answer,
    fileName: null,
    mimeType: null,
    byteSize: Buffer.byteLength(text),
    text,
  };
}

/** What a document is called until somebody renames it. */
const nameOf = ({ question, fileName }: Content): string => question ?? fileName ?? '';

export function addDocument(
  knowledge: Knowledge,
  base: StoredBase,
  content: Content,
  nowMs: number,
): StoredVersion {
  const document: StoredDocument = {
    ...newRecord(base.ownerId, nowMs),
    baseId: base.id,
    kind: content.question === null ? 'FILE' : 'QA',
    title: nameOf(content),
    currentVersionId: null,
  };
  knowledge.documents.unshift(document);
  return addVersion(knowledge, document, content, nowMs);
}

export function addVersion(
  knowledge: Knowledge,
  document: StoredDocument,
  content: Content,
  nowMs: number,
): StoredVersion {
  const version: StoredVersion = {
    id: randomUUID(),
    ownerId: document.ownerId,
    document,
    number: versionsOf(knowledge, document).length + 1,
    content,
    createdAt: wireTime(nowMs),
    state: 'QUEUED',
    publishedAt: null,
    job: { id: randomUUID(), attempts: 1, errorCode: null, queuedAtMs: nowMs },
  };
  knowledge.versions.unshift(version);
  return version;
}

export function versionsOf({ versions }: Knowledge, document: StoredDocument): StoredVersion[] {
  return versions.filter((version) => version.document === document);
}

/** Changes a record, unless somebody else has done so since the caller read it. */
export function revise(
  world: World,
  record: StoredBase | StoredDocument,
  { expectedRevision, ...change }: { expectedRevision?: number | undefined },
): void {
  if (record.revision !== expectedRevision) throw new Refusal(409, '资料已在别处修改');
  Object.assign(record, change, {
    revision: record.revision + 1,
    updatedAt: wireTime(world.clock.now()),
  });
}

export function forgetDocuments(
  knowledge: Knowledge,
  isGone: (document: StoredDocument) => boolean,
): void {
  knowledge.documents = knowledge.documents.filter((document) => !isGone(document));
  knowledge.versions = knowledge.versions.filter(({ document }) => !isGone(document));
  const left = new Set(knowledge.versions.map(({ id }) => id));
  knowledge.facts = knowledge.facts.filter(({ versionId }) => left.has(versionId));
}

/** Does the work that has come due. It goes by the clock, so a test can let its seconds pass at once. */
export function processVersions(knowledge: Knowledge, nowMs: number): void {
  for (const version of knowledge.versions.filter(({ state }) => !isSettled(state))) {
    const { job, content, document } = version;
    const waitedMs = nowMs - job.queuedAtMs;
    if (waitedMs >= TAKEN_UP_MS) version.state = 'PROCESSING';
    if (waitedMs < PROCESSED_MS) continue;
    if (content.text.trim() === '') job.errorCode = 'NO_TEXT';
    if (content.text.length > KNOWLEDGE_TEXT_MAX) job.errorCode = 'TEXT_TOO_LONG';
    version.state = job.errorCode ? 'FAILED' : 'READY';
    if (job.errorCode) continue;
    version.publishedAt = wireTime(job.queuedAtMs + PROCESSED_MS);
    document.currentVersionId = version.id;
    const names = versionsOf(knowledge, document).map((one) => nameOf(one.content));
    if (names.includes(document.title)) document.title = nameOf(content);
  }
}

/** Who asks; they find the work done that was due by now. */
export function visitor(world: World, call: Call): Caller {
  processVersions(world.knowledge, world.clock.now());
  return world.sessions.callerOf(call);
}

function versionReply({
  id,
  number,
  state,
  publishedAt,
  createdAt,
  content,
}: StoredVersion): IntakeVersion {
  const { text, ...sent } = content;
  const parsed =
    state === 'READY'
      ? { text, sourceSections: [{ start: 0, end: text.length }], parserVersion: 'plain-1' }
      : { text: null, sourceSections: null, parserVersion: null };
  return { id, number, state, publishedAt, createdAt, ...sent, ...parsed };
}

export function intakeReply(version: StoredVersion) {
  return { document: version.document, version: versionReply(version), jobId: version.job.id };
}

export function pageAfter<Item extends { id: string }>(all: readonly Item[], call: Call) {
  const rest = all.slice(all.findIndex(({ id }) => id === call.query.get('cursor')) + 1);
  const items = rest.slice(0, KNOWLEDGE_PAGE_SIZE);
  const last = rest.length > items.length ? items.at(-1) : undefined;
  return { items, nextCursor: last?.id ?? null };
}
