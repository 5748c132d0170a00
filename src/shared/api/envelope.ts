import type { InterviewMode } from '#shared/api/interview';

/**
 * What every reply of the server looks like, failed ones included. A reply is a success when its
 * HTTP status is; `code` is 0 then and something else otherwise. Members without a value are null,
 * never missing, apart from `activeMode`.
 */
export interface ApiEnvelope<Data = unknown> {
  code: number;
  data: Data | null;
  message: string | null;
  /** What a program can act on; see `ServerErrorCode` for those that ours knows. */
  errorCode: string | null;
  /** Which kind of session is running already, when that is why the request was refused. */
  activeMode?: InterviewMode;
}

/** The error codes of the server that change what the application does or says. */
export type ServerErrorCode =
  | 'ANSWER_DUPLICATE'
  | 'CAPTCHA_INVALID'
  | 'CAPTCHA_REQUIRED'
  | 'CONTENT_BLOCKED'
  | 'DISPATCH_EXPIRED'
  | 'EVALUATION_DISPATCH_EXPIRED'
  | 'EVALUATION_IN_PROGRESS'
  | 'EVALUATION_LEASE_LOST'
  | 'INTERVIEW_ACTIVE_ELSEWHERE'
  | 'INTERVIEW_ALREADY_ACTIVE'
  | 'INTERVIEW_CREATE_THROTTLED'
  | 'INTERVIEW_DAILY_LIMIT'
  | 'INTERVIEW_NOT_FOUND'
  | 'INTERVIEW_PAUSED'
  | 'INTERVIEW_TAKEN_OVER'
  | 'JOB_EXTRACT_EMPTY'
  | 'JOB_MATCH_DAILY_LIMIT'
  | 'JOB_SCHEDULE_READ_ONLY'
  | 'JOB_SCHEDULE_START_IN_PAST'
  | 'JOB_TARGET_GENERATION_FAILED'
  | 'JOB_TARGET_LIMIT'
  | 'JOB_TARGET_NO_JD'
  | 'JOB_TARGET_PAUSED'
  | 'JOB_TARGET_UNAVAILABLE'
  | 'LEASE_LOST'
  | 'PRACTICE_DAILY_LIMIT'
  | 'PRACTICE_DISABLED'
  | 'PRACTICE_NOT_FOUND'
  | 'PRACTICE_REPORT_LIMIT'
  | 'PRACTICE_RESUME_NOT_READY'
  | 'PRACTICE_SESSION_ENDED'
  | 'PRACTICE_TTS_UNAVAILABLE'
  | 'QUESTION_INCOMPLETE'
  | 'REPHRASE_LIMIT'
  | 'REPORT_REVISION_CHANGED'
  | 'RESUME_FORMAT_UNSUPPORTED'
  | 'RESUME_PARSE_BUSY'
  | 'RESUME_PARSE_FAILED'
  | 'RESUME_REPARSE_UNAVAILABLE'
  | 'SESSION_REPLACED'
  | 'STT_DISABLED'
  | 'STT_ISSUE_LIMIT'
  | 'STT_NOT_CONFIGURED'
  | 'TAILOR_IN_PROGRESS'
  | 'TAILOR_PLACEHOLDER_UNFILLED'
  | 'TAKEOVER_TARGET_CHANGED';
