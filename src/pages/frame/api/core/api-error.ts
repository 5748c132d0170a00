/** Why an answer stopped for good, as the server says it. */
const ANSWER_STOP_CODES = ['CONTENT_BLOCKED', 'QUESTION_INCOMPLETE', 'ANSWER_DUPLICATE'] as const;
type AnswerStopCode = (typeof ANSWER_STOP_CODES)[number];

export function isAnswerStopCode(value: unknown): value is AnswerStopCode {
  return ANSWER_STOP_CODES.includes(value as AnswerStopCode);
}

interface ApiErrorDetails {
  code?: number | null;
  errorCode?: string | null;
  data?: unknown;
}

export class ApiError extends Error {
  override name = 'ApiError';
  readonly code: number | null;
  readonly errorCode: string | null;
  readonly data: unknown;

  constructor(
    message: string,
    readonly status: number,
    { code = null, errorCode = null, data = null }: ApiErrorDetails = {},
  ) {
    super(message);
    this.code = code;
    this.errorCode = errorCode;
    this.data = data;
  }
}

export class AnswerStoppedError extends ApiError {
  override name = 'AnswerStoppedError';

  constructor(errorCode: AnswerStopCode, message: string) {
    super(message, 200, { errorCode });
  }
}
