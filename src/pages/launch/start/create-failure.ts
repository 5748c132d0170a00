import { isApiFailure, isKeptBack } from '#shared/api/failure';
import { isRecord } from '#shared/base/is-record';
import { conflictInterviewId, readConflictInfo } from '#shared/interview/conflict';
import { createFailure, type InterviewStartFailure } from '#shared/interview/start-failure';
import { CONFLICT_CODES, UNCONFIRMED_MESSAGE } from '#shared/launch/start-failure-card';

/** What the launch page can say and offer after a creation that failed. */
export function describeCreateFailure(error: unknown, knowledge: boolean): InterviewStartFailure {
  const hasDecision = isApiFailure(error) && !isKeptBack(error);
  const { status, errorCode, activeMode, data } = hasDecision ? error : {};
  const failure = createFailure({
    ...(status !== undefined && { status }),
    ...(errorCode !== undefined && { errorCode }),
    ...(activeMode && { activeMode }),
    knowledge,
    closed: isRecord(error) && error.creationClosed === true,
  });
  if (failure.message === 'INTERVIEW_CREATE_UNCONFIRMED') failure.message = UNCONFIRMED_MESSAGE;

  const elsewhere = conflictInterviewId(data);
  if (errorCode === 'INTERVIEW_ACTIVE_ELSEWHERE' && elsewhere) {
    failure.takeoverInterviewId = elsewhere;
  }
  const conflict = CONFLICT_CODES.includes(errorCode) ? readConflictInfo(data) : undefined;
  if (conflict) failure.conflict = conflict;
  return failure;
}
