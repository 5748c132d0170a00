import { clamp } from '#shared/base/clamp';
import { INTERVIEW_TAKEN_OVER } from '#shared/interview/takeover';
import type { ShortReply } from '../interview/index';

const MAX_PRACTICE_DURATION_SECONDS = 7 * 24 * 3600;

/** "rejected" waits for the next login; "transient" is tried again by itself. */
export type PracticeEndOutcome = 'ended' | 'gone' | 'rejected' | 'transient';

export const isSettled = (outcome: PracticeEndOutcome): boolean =>
  outcome === 'ended' || outcome === 'gone';

export function clampPracticeDuration(seconds: number): number {
  return clamp(Math.floor(seconds), 0, MAX_PRACTICE_DURATION_SECONDS);
}

/** A proxy or a login portal may answer "200" too: only the session itself confirms its end. */
export function classifyPracticeEnd(
  reply: ShortReply | undefined,
  sessionId: string,
  ownerId: string | undefined,
): PracticeEndOutcome {
  if (!reply) return 'transient';
  const { status, data, refusal } = reply;
  if (data) {
    const isOurs = data.id === sessionId && ownerId !== undefined && data.userId === ownerId;
    const isOver = typeof data.status === 'string' && data.status !== 'IN_PROGRESS';
    return isOurs && isOver ? 'ended' : 'transient';
  }
  const code = refusal?.errorCode;
  if (status === 404 && code === 'PRACTICE_NOT_FOUND') return 'gone';
  if (status === 409 && (code === 'PRACTICE_SESSION_ENDED' || code === INTERVIEW_TAKEN_OVER)) {
    return 'ended';
  }
  return [400, 401, 403].includes(status) ? 'rejected' : 'transient';
}
