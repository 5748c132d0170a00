/*
 * Checks the untyped replies of server and core and rebuilds them as typed values. A reply that
 * contradicts itself throws INTERVIEW_CREATION_INVALID, so callers never act on half an answer.
 */
import type { CreationReceipt, InterviewStatus } from '#shared/api/interview';
import { isRecord } from '#shared/base/is-record';
import { isRandomUuid } from '#shared/base/uuid';

/**
 * Typed as unknown so that `includes` takes an unchecked value; `satisfies` still has the compiler
 * check the names.
 */
const STATUSES: readonly unknown[] = [
  'IN_PROGRESS',
  'COMPLETED',
  'CANCELLED',
] satisfies InterviewStatus[];

/** What the core runs, as it tells a launch. */
export type CoreInterview =
  | { readonly kind: 'idle' }
  | { readonly kind: 'starting' | 'running'; readonly interviewId: string };

/** What became of a creation. A reply of any other form may end nobody's interview. */
export function parseCreationReceipt(reply: unknown, requestKey: string): CreationReceipt {
  // The reply must repeat the key that was asked about, or another creation's receipt could decide
  // over this one.
  demand(isRecord(reply) && reply.protocolVersion === 1 && reply.requestKey === requestKey);
  const { state, interview } = reply;
  const head = { protocolVersion: 1, requestKey } as const;
  if (state === 'CREATED') {
    demand(
      isRecord(interview) && isRandomUuid(interview.id) && STATUSES.includes(interview.status),
    );
    const status = interview.status as InterviewStatus;
    return { ...head, state, interview: { id: interview.id, status } };
  }
  demand(state === 'NOT_FOUND' || state === 'DELETED' || state === 'CANCELED');
  // Null exactly: a reply that leaves `interview` out fails here.
  demand(interview === null);
  return { ...head, state, interview };
}

export function parseCoreInterview(reply: unknown): CoreInterview {
  demand(isRecord(reply));
  const { active, starting, interviewId } = reply;
  demand(typeof active === 'boolean' && typeof starting === 'boolean');
  if (active) {
    demand(isRandomUuid(interviewId));
    return { kind: starting ? 'starting' : 'running', interviewId };
  }
  // An idle core may neither name an interview nor be starting one. Read as idle, such a reply
  // would let a failed launch end its interview.
  demand(interviewId === null && !starting);
  return { kind: 'idle' };
}

function demand(isSound: boolean): asserts isSound {
  if (!isSound) throw new Error('INTERVIEW_CREATION_INVALID');
}
