import type { InterviewMode } from '#shared/api/interview';
import type { ConflictInfo } from '#shared/interview/conflict';
import type { TextKey } from '#shared/text/i18n';

/** Why an interview didn't begin: a code for programs as the message, with what the server said. */
export interface InterviewStartFailure extends Error {
  errorCode?: string;
  activeMode?: InterviewMode;
  /** Only for a creation that the server rejected. */
  status?: number;
  /** The rejected creation could not be closed; the next launch settles it. */
  creationPending?: true;
  /** The interview on another device that a new launch may end. */
  takeoverInterviewId?: string;
  conflict?: ConflictInfo;
}

interface FailedCreation {
  status?: number;
  errorCode?: string;
  activeMode?: InterviewMode;
  /** The launch selected knowledge bases, so its creation was journaled. */
  knowledge: boolean;
  /** The journaled creation was closed at once. */
  closed: boolean;
}

export function createFailure({
  status = 0,
  errorCode,
  activeMode,
  knowledge,
  closed,
}: FailedCreation): InterviewStartFailure {
  const said = { ...(errorCode && { errorCode }), ...(activeMode && { activeMode }) };
  if (status < 400 || status > 499) {
    const code = knowledge ? 'INTERVIEW_CREATE_PENDING' : 'INTERVIEW_CREATE_UNCONFIRMED';
    return Object.assign(new Error(code), said);
  }
  const left = knowledge && !closed ? { creationPending: true as const } : {};
  return Object.assign(new Error('INTERVIEW_CREATE_REJECTED'), said, { status }, left);
}

type StartFailureFacts = Partial<Pick<InterviewStartFailure, 'message' | 'errorCode' | 'status'>>;

/**
 * The text for a failed launch; null when the failure's own message is meant for people.
 * Dormant: the launch page shows the cards of `launch/start-failure-card` instead.
 */
export function startFailureKey({ message, errorCode, status }: StartFailureFacts): TextKey | null {
  if (errorCode === 'INTERVIEW_DAILY_LIMIT') return 'interview.config.dailyLimit';
  if (errorCode === 'INTERVIEW_CREATE_THROTTLED') return 'interview.config.createThrottled';
  if (status === 429) return 'interview.config.limitFallback';
  if (errorCode === 'INTERVIEW_ALREADY_ACTIVE') return 'interview.config.activeElsewhere';
  if (!message) return 'interview.config.launchFailed';
  if (message.startsWith('KNOWLEDGE_')) return 'interview.config.knowledgeChanged';
  switch (message) {
    case 'INTERVIEW_END_RECORD_INVALID':
      return 'interview.config.lastEndNotSaved';
    case 'INTERVIEW_END_PENDING':
      return 'interview.config.lastEndNotSynced';
    case 'INTERVIEW_CLEANUP_REQUIRED':
      return 'interview.config.launchUnfinished';
    case 'INTERVIEW_CREATE_REJECTED':
    case 'INTERVIEW_START_FAILED':
      return 'interview.config.launchFailed';
    case 'INTERVIEW_PREVIOUS_ACTIVE':
      return 'interview.config.launchPreviousActive';
    default:
      return message.startsWith('INTERVIEW_') ? 'interview.config.launchAccount' : null;
  }
}
