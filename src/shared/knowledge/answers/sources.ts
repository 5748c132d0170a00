/*
 * Validates the list of sources that came with an answer or an expansion. readSources checks what
 * both have in common: the shape, distinct labels, and a status that fits the sources listed. The
 * two exported parsers check in addition that the record belongs to the answer revision or
 * expansion that was asked for, and add those ids to the result.
 */
import * as v from 'valibot';
import { allDistinct, demand, integer, positiveInteger, readReply } from '#shared/knowledge/checks';
import { Identifier, knowledgeObject, textUpTo } from './strict';

/** What the lookup in the knowledge bases found when the answer was made. */
const RETRIEVAL_STATES = [
  'MATCH',
  'NO_MATCH',
  'NO_SELECTION',
  'ROUTE_UNAVAILABLE',
  'EMPTY',
  'PARTIAL',
  'READY',
  'UNAVAILABLE',
  'LEGACY',
  'DISABLED',
  'FAILED',
  'CANCELED',
  'BUDGET_EXCEEDED',
] as const;

/**
 * The offsets must span exactly the excerpt, counted in UTF-16 units: start 100 and end 250 need a
 * length of 150. As the excerpt can't be empty, end is always above start.
 */
const Detail = v.pipe(
  v.object({
    documentId: Identifier,
    title: textUpTo(3000),
    versionNumber: positiveInteger,
    excerpt: v.pipe(textUpTo(6000), v.nonEmpty()),
    start: integer,
    end: integer,
    pages: v.pipe(v.array(positiveInteger), v.maxLength(300)),
  }),
  v.check(({ start, end, excerpt }) => end - start === excerpt.length),
);

/**
 * Detail is present exactly when the source is available. The label pattern, with the demand for
 * distinct labels in readSources, limits a list to five.
 */
const Source = v.pipe(
  v.object({
    label: v.pipe(v.string(), v.regex(/^K[1-5]$/)),
    supplied: v.literal(true),
    /** The answer cites it. */
    declared: v.boolean(),
    availability: v.picklist(['AVAILABLE', 'UNAVAILABLE']),
    detail: v.nullable(Detail),
  }),
  v.check(({ availability, detail }) => (availability === 'AVAILABLE') === (detail !== null)),
);

const Sources = v.object({
  protocolVersion: v.literal(1),
  status: v.picklist(['LEGACY', 'AVAILABLE', 'PARTIAL', 'UNAVAILABLE', 'NO_SOURCES']),
  semanticSupport: v.literal('NOT_EVALUATED'),
  retrievalStatus: v.nullable(v.picklist(RETRIEVAL_STATES)),
  sources: v.array(Source),
});

export type KnowledgeSource = v.InferOutput<typeof Source>;

/** The excerpts that an answer or an expansion was given. */
export type KnowledgeSources = v.InferOutput<typeof Sources>;
type AnswerSources = KnowledgeSources & { qaId: string; revisionId: string | null };
type ExpansionSources = KnowledgeSources & { expansionId: string };

function readSources(raw: unknown): KnowledgeSources {
  const record = readReply(Sources, raw);
  const count = record.sources.length;
  const available = record.sources.filter(({ detail }) => detail).length;
  demand(allDistinct(record.sources.map(({ label }) => label)));
  // The status is checked against a count of the sources that have detail. Two out of three fit
  // PARTIAL, three out of three AVAILABLE, and none UNAVAILABLE, which an empty list fits as well.
  const statusFits = {
    LEGACY: count === 0,
    NO_SOURCES: count === 0,
    AVAILABLE: available > 0 && available === count,
    PARTIAL: available > 0 && available < count,
    UNAVAILABLE: available === 0,
  };
  demand(statusFits[record.status]);
  return record;
}

/** `revisionId` is null for an answer that has no revisions. */
export function parseAnswerSources(
  raw: unknown,
  qaId: string,
  revisionId: string | null,
): AnswerSources {
  // The ids are read from the raw object because the schema does not name them, and valibot's
  // object drops unknown keys.
  const given = knowledgeObject(raw);
  demand(given.qaId === qaId && given.revisionId === revisionId);
  const record = readSources(raw);
  demand(record.status !== 'LEGACY' || revisionId === null);
  return { ...record, qaId, revisionId };
}

export function parseExpansionSources(raw: unknown, expansionId: string): ExpansionSources {
  const given = knowledgeObject(raw);
  demand(readReply(Identifier, given.expansionId) === expansionId);
  // The mere presence of either key is refused, even with null as its value.
  demand(!('qaId' in given) && !('revisionId' in given));
  return { ...readSources(raw), expansionId };
}
