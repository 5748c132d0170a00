/*
 * Defines what a personal fact looks like on its way to the server and back, and turns replies
 * into the shapes the program works with. Input passes a schema that also ties its members
 * together. A reply first passes a schema for its form, then demands that compare it with what the
 * caller asked for: owner, document, version, operation or résumé. A page of facts runs each entry
 * through the same parser as a single fact, so both obey the same rules. Stored days lose their
 * time on the way in, which makes them comparable with the days that were sent.
 */
import * as v from 'valibot';
import { calendarDate } from '#shared/time/timestamp';
import {
  allDistinct,
  demand,
  demandPaging,
  filledText,
  identifier,
  integer,
  KNOWLEDGE_PAGE_SIZE,
  KNOWLEDGE_TEXT_MAX,
  listOf,
  nullableText,
  readInput,
  readReply,
  timestamp,
} from './checks';
import type { ExpectedVersion } from './documents';

/** A personal fact is a passage of a document that the user confirms as their own experience. */

export const EXCERPT_MAX = 5000;
export const FACT_PROJECT_MAX = 200;
export const FACT_ROLE_MAX = 100;
/**
 * Bounds the offered and the unavailable projects of a résumé together, not just the list.
 */
const MAX_RESUME_PROJECTS = 200;
const RESUME_TEXT_MAX = 64_000;
const MIDNIGHT = 'T00:00:00.000Z';

/**
 * Narrower than a plain identifier: 100 characters pass, 101 don't.
 */
export const resumeIdentifier = v.pipe(identifier, v.maxLength(100));
const resumeProjectId = v.pipe(v.string(), v.regex(/^project-[a-f0-9]{64}$/));
const offset = v.pipe(integer, v.maxValue(KNOWLEDGE_TEXT_MAX));
/**
 * The check is made at run time by calendarDate; the type is a plain string, so a day that skips
 * this schema is unchecked.
 */
const day = v.custom<string>(calendarDate);
/** The server stores a day as its first moment. */
const storedDay = v.pipe(
  v.string(),
  v.endsWith(MIDNIGHT),
  v.transform((time) => time.slice(0, -MIDNIGHT.length)),
  day,
);

/**
 * Project and role are trimmed after they are found to be filled. The excerpt is left untrimmed,
 * because its length must equal end - start: offsets 2 and 5 need exactly 3 UTF-16 units. A résumé
 * and its project come together or not at all, and null doesn't stand for a missing one here.
 */
export const factInput = v.pipe(
  v.object({
    start: offset,
    end: offset,
    expectedExcerpt: filledText(EXCERPT_MAX),
    project: v.pipe(filledText(FACT_PROJECT_MAX), v.trim()),
    role: v.pipe(filledText(FACT_ROLE_MAX), v.trim()),
    startedOn: day,
    /** Null while it goes on. */
    endedOn: v.nullable(day),
    operationId: identifier,
    resumeId: v.optional(resumeIdentifier),
    resumeProjectId: v.optional(resumeProjectId),
  }),
  v.check((fact) => fact.expectedExcerpt.length === fact.end - fact.start && isPeriod(fact)),
  v.check((fact) => (fact.resumeId === undefined) === (fact.resumeProjectId === undefined)),
);

/**
 * Looser than the input about resumeProjectId: other filled strings of up to 200 characters are
 * read too, so that facts with an older reference can still be shown. parsePersonalFact sorts them
 * by binding afterwards.
 */
const storedFact = v.object({
  id: identifier,
  ownerId: v.string(),
  versionId: v.string(),
  startOffset: offset,
  endOffset: offset,
  excerpt: filledText(EXCERPT_MAX),
  project: filledText(FACT_PROJECT_MAX),
  role: filledText(FACT_ROLE_MAX),
  startedOn: storedDay,
  endedOn: v.nullable(storedDay),
  confirmedAt: timestamp,
  revokedAt: v.nullable(timestamp),
  boundResumeId: v.nullable(identifier),
  resumeProjectId: v.nullable(v.pipe(v.string(), v.nonEmpty(), v.maxLength(200))),
});

/**
 * Facts stay unknown at this step, since judging them takes the owner and version that
 * parsePersonalFactPage is given.
 */
const factPage = v.object({
  protocolVersion: v.literal(1),
  documentId: v.string(),
  versionId: v.string(),
  facts: listOf(v.unknown(), KNOWLEDGE_PAGE_SIZE),
  nextCursor: v.nullable(identifier),
});

const resumeProjects = v.object({
  resumeId: v.string(),
  status: v.picklist(['AVAILABLE', 'UNAVAILABLE']),
  projects: listOf(
    v.object({
      id: resumeProjectId,
      name: filledText(RESUME_TEXT_MAX),
      role: filledText(RESUME_TEXT_MAX),
      period: nullableText(RESUME_TEXT_MAX),
    }),
    MAX_RESUME_PROJECTS,
  ),
  /** Projects that lack what a binding needs, and aren't offered. */
  unavailableCount: integer,
});

const factOperation = v.object({
  protocolVersion: v.literal(1),
  operationId: v.string(),
  outcome: v.picklist(['RECORDED', 'REVOKED', 'UNAVAILABLE']),
  sourceStatus: v.nullable(v.picklist(['CURRENT', 'HISTORICAL', 'DISABLED'])),
  factId: v.nullable(identifier),
  versionId: v.nullable(v.string()),
  documentId: v.nullable(v.string()),
  baseId: v.nullable(v.string()),
});

export type PersonalFactInput = v.InferInput<typeof factInput>;
export type StoredFact = v.InferInput<typeof storedFact>;
export type ResumeProjects = v.InferOutput<typeof resumeProjects>;
export type FactOperation = v.InferOutput<typeof factOperation>;

/** "LEGACY_UNTRUSTED" names a project without a résumé behind it: it has to be chosen again. */
export type BindingStatus = 'RESUME_REFERENCE' | 'LEGACY_UNTRUSTED' | 'UNBOUND';

/**
 * Differs from the stored form in its names for offsets and résumé, in days without a time, and in
 * bindingStatus, which is derived and not sent by the server. The ownerId is dropped once it has
 * been compared.
 */
export interface PersonalFact {
  id: string;
  versionId: string;
  start: number;
  end: number;
  excerpt: string;
  project: string;
  role: string;
  startedOn: string;
  endedOn: string | null;
  bindingStatus: BindingStatus;
  resumeId: string | null;
  resumeProjectId: string | null;
  confirmedAt: string;
  revokedAt: string | null;
}

export type PersonalFactPage = Omit<v.InferOutput<typeof factPage>, 'facts'> & {
  facts: PersonalFact[];
};

/** The body of the request that confirms a fact. */
export function personalFactInput(input: PersonalFactInput): PersonalFactInput {
  return readInput(factInput, input);
}

/**
 * Renames by destructuring: what is taken out by name is put back under its new name or left out,
 * and the rest is spread unchanged. The demands throw, so a caller gets a whole fact or none.
 */
export function parsePersonalFact(raw: unknown, ownerId: string, versionId: string): PersonalFact {
  const {
    ownerId: owner,
    startOffset: start,
    endOffset: end,
    boundResumeId,
    ...fact
  } = readReply(storedFact, raw);
  demand(owner === ownerId && fact.versionId === versionId);
  demand(fact.excerpt.length === end - start && isPeriod(fact));
  // A bound résumé needs a project id of the strict form. With "r1" and "old" the fact is refused,
  // while "old" without a résumé passes as LEGACY_UNTRUSTED.
  demand(boundResumeId === null || v.is(resumeProjectId, fact.resumeProjectId));
  const withoutResume = fact.resumeProjectId === null ? 'UNBOUND' : 'LEGACY_UNTRUSTED';
  const bindingStatus = boundResumeId === null ? withoutResume : 'RESUME_REFERENCE';
  return { ...fact, start, end, resumeId: boundResumeId, bindingStatus };
}

/** Whether the server has stored just what it was sent. */
export function repeatsInput(fact: PersonalFact, sent: PersonalFactInput): boolean {
  // The offsets, texts, days and references that both shapes share by name. A field added to the
  // request has to be added here too, or a difference in it goes unnoticed.
  const copied = [
    'start',
    'end',
    'project',
    'role',
    'startedOn',
    'endedOn',
    'resumeId',
    'resumeProjectId',
  ] as const;
  // An optional reference that wasn't sent is undefined, but stored as null, hence the fallback.
  // The request must be the trimmed one from personalFactInput: a project sent as " A" and stored
  // as "A" would count as different.
  return (
    fact.excerpt === sent.expectedExcerpt &&
    copied.every((field) => fact[field] === (sent[field] ?? null))
  );
}

export function parsePersonalFactPage(
  raw: unknown,
  ownerId: string,
  documentId: string,
  versionId: string,
  cursor?: string,
): PersonalFactPage {
  const page = readReply(factPage, raw);
  demand(page.documentId === documentId && page.versionId === versionId);
  const facts = page.facts.map((fact) => parsePersonalFact(fact, ownerId, versionId));
  // Runs on the parsed facts, as it needs their ids to hold the page against the cursor before it
  // and the one it names next.
  demandPaging(facts, cursor, page.nextCursor);
  return { ...page, facts };
}

export function parseResumeProjects(raw: unknown, resumeId: string): ResumeProjects {
  const reply = readReply(resumeProjects, raw);
  const count = reply.projects.length + reply.unavailableCount;
  demand(reply.resumeId === resumeId && allDistinct(reply.projects.map(({ id }) => id)));
  // An unavailable résumé may count nothing at all: even one unavailable project makes 1 > 0 and
  // is refused.
  demand(count <= (reply.status === 'AVAILABLE' ? MAX_RESUME_PROJECTS : 0));
  return reply;
}

export function parseFactOperation(
  raw: unknown,
  operationId: string,
  expected: ExpectedVersion,
): FactOperation {
  const operation = readReply(factOperation, raw);
  const isGone = operation.outcome === 'UNAVAILABLE';
  demand(operation.operationId === operationId);
  // Both are null exactly when the outcome is UNAVAILABLE. A recorded fact without its id is
  // refused just like an unavailable one that names a fact.
  demand([operation.sourceStatus, operation.factId].every((value) => (value === null) === isGone));
  // The ids must be those that were asked about, or all null, so an answer about another version
  // can't be taken for this one.
  for (const field of ['versionId', 'documentId', 'baseId'] as const) {
    demand(operation[field] === (isGone ? null : expected[field]));
  }
  return operation;
}

/**
 * Days of the form YYYY-MM-DD sort as text in the order of time, so strings are compared directly.
 * Equal days pass: a fact may last one day.
 */
function isPeriod({ startedOn, endedOn }: { startedOn: string; endedOn: string | null }): boolean {
  return endedOn === null || endedOn >= startedOn;
}
