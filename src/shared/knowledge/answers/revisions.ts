/*
 * Checks what the server says about the stored revisions of an answer, and fetches a single
 * revision. Both parsers test the shape of the data with a valibot schema, then compare its ids
 * with those that were asked for, so data for another interview or answer fails instead of being
 * returned. readAnswerRevision makes the request and passes the data of the reply's envelope to
 * parseAnswerRevision; the page parser makes no request and takes its data as an argument.
 */
import * as v from 'valibot';
import { at, get } from '#shared/api/call';
import type { Connection } from '#shared/api/connection';
import { isCanonicalUuid } from '#shared/base/uuid';
import { allDistinct, demand, positiveInteger, readReply } from '#shared/knowledge/checks';
import { demandContentType, readKnowledgeEnvelope } from './body';
import { type KnowledgeQA, SavedQA } from './status';
import { Identifier, Timestamp } from './strict';

export const REVISIONS_PER_PAGE = 20;
/**
 * The largest signed 32-bit integer. The default cursor is one higher, so a first page may hold
 * even this number.
 */
export const MAX_REVISION_NUMBER = 2_147_483_647;
const MAX_REVISION_BYTES = 128 * 1024;

const Revision = v.object({
  protocolVersion: v.literal(1),
  interviewId: v.string(),
  qa: SavedQA,
  currentAnswerRevisionId: Identifier,
  isCurrent: v.boolean(),
});

const RevisionPage = v.object({
  protocolVersion: v.literal(1),
  interviewId: v.string(),
  qaId: v.string(),
  currentAnswerRevisionId: v.nullable(Identifier),
  /** Newest first. */
  revisions: v.pipe(
    v.array(v.object({ id: Identifier, revisionNumber: positiveInteger, createdAt: Timestamp })),
    v.maxLength(REVISIONS_PER_PAGE),
  ),
  nextBeforeRevision: v.nullable(v.number()),
});

export interface AnswerRevision {
  qa: KnowledgeQA;
  isCurrent: boolean;
  currentAnswerRevisionId: string;
}

export type AnswerRevisionPage = v.InferOutput<typeof RevisionPage>;

export function parseAnswerRevision(
  raw: unknown,
  interviewId: string,
  qaId: string,
  revisionId: string,
): AnswerRevision {
  const record = readReply(Revision, raw);
  const { qa, isCurrent, currentAnswerRevisionId } = record;
  demand(record.interviewId === interviewId && qa.id === qaId);
  demand(qa.answerRevisionId === revisionId);
  // The flag has to agree with the ids: true beside a different current id fails, and so does
  // false beside the same one.
  demand(isCurrent === (currentAnswerRevisionId === revisionId));
  return { qa, isCurrent, currentAnswerRevisionId };
}

/** `before` is the cursor that the page was asked with. */
export function parseAnswerRevisionPage(
  raw: unknown,
  interviewId: string,
  qaId: string,
  before = MAX_REVISION_NUMBER + 1,
): AnswerRevisionPage {
  const page = readReply(RevisionPage, raw);
  const { revisions, nextBeforeRevision: next } = page;
  demand(page.interviewId === interviewId && page.qaId === qaId);
  demand(allDistinct(revisions.map(({ id }) => id)));
  // The first number must lie below the cursor and each later one below its predecessor. With a
  // cursor of 8, the numbers 7, 5, 4 pass and leave the bound at 4, while 8, 7 or 7, 7 fail.
  let bound = before;
  for (const { revisionNumber } of revisions) {
    demand(revisionNumber < bound);
    bound = revisionNumber;
  }
  // A further page may be announced only by a full page, and its cursor must be the lowest number
  // seen. An empty or short page therefore has to carry null.
  demand(next === null || (next === bound && revisions.length === REVISIONS_PER_PAGE));
  return page;
}

interface RevisionRead {
  server: Connection;
  interviewId: string;
  qaId: string;
  revisionId: string;
  signal: AbortSignal;
  isCurrent(): boolean;
  onUnauthorized(errorCode: string | undefined): void;
}

export async function readAnswerRevision(read: RevisionRead): Promise<AnswerRevision> {
  const { interviewId, qaId, revisionId, signal } = read;
  // Run before the request, again once the reply is there, and handed to the envelope reader,
  // because the scope can change during any wait.
  const checkScope = () => demand(!signal.aborted && read.isCurrent(), 'KNOWLEDGE_SCOPE_CHANGED');
  checkScope();
  demand([interviewId, qaId, revisionId].every(isCanonicalUuid));
  const reply = await read.server.open(
    get(at`/knowledge/interviews/${interviewId}/answers/${qaId}/revisions/${revisionId}`, {
      headers: { 'Cache-Control': 'no-store' },
      maxBytes: MAX_REVISION_BYTES,
      redirect: 'error',
      signal,
    }),
  );
  try {
    checkScope();
    // Reporting the 401 does not end the read; control goes on to the demand on the reply below.
    if (reply.status === 401) read.onUnauthorized((await reply.failure()).errorCode);
    demand(reply.ok, 'KNOWLEDGE_ANSWER_UNAVAILABLE');
    demandContentType(reply, 'application/json');
    const envelope = await readKnowledgeEnvelope(reply, checkScope);
    demand(envelope.code === 0);
    return parseAnswerRevision(envelope.data, interviewId, qaId, revisionId);
  } finally {
    reply.discard();
  }
}
