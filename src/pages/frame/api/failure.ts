import { type AxiosError, type AxiosResponse, isAxiosError } from 'axios';
import { failureStatus } from '#shared/api/failure-status';
import { type InterviewMode, isInterviewMode } from '#shared/api/interview';
import {
  isUserFacingServerText,
  markRateLimited,
  markServerFallback,
} from '#shared/api/server-error-fallback';
import { isRecord } from '#shared/is-record';

const TIMED_OUT_MESSAGE = '请求超时，请稍后重试';
const NO_CONNECTION_MESSAGE = '网络异常，请检查网络后重试';

/** A request that failed: its `message` can be shown as it is. */
export interface ApiFailure extends AxiosError {
  /** The text is ours, not the server's: a page that knows a better one shows that. */
  messageIsFallback?: boolean;
  rateLimited?: boolean;
  /** What a program can act on. */
  errorCode?: string;
  /** Which kind of session runs already, when that is why the request was refused. */
  activeMode?: InterviewMode;
}

export function isApiFailure(error: unknown): error is ApiFailure {
  return isAxiosError(error);
}

/**
 * Whether the server has decided against a request, so that repeating it is no use. A time-out (408)
 * and too many requests (429) are no decision.
 */
export function isRefusal(error: unknown): boolean {
  const status = failureStatus(error) ?? 0;
  return status >= 400 && status < 500 && status !== 408 && status !== 429;
}

/**
 * Drops the request from its failure, which may end up in a log: it holds the token, and at a login
 * the password.
 */
export function forgetRequest(failure: AxiosError): void {
  const { response } = failure;
  delete failure.config;
  delete failure.request;
  if (!response) return;
  const { status, statusText, headers, data } = response;
  failure.response = { status, statusText, headers, data } as AxiosResponse;
}

/** Gives a failed request the text that people read, and the codes that programs do. */
export function explainFailure(failure: ApiFailure): void {
  const { response } = failure;
  if (!response) {
    const timedOut = failure.code === 'ECONNABORTED' || /timeout/i.test(failure.message);
    failure.message = timedOut ? TIMED_OUT_MESSAGE : NO_CONNECTION_MESSAGE;
    return;
  }
  response.data = readBody(response.data);
  const body = isRecord(response.data) ? response.data : {};
  if (isUserFacingServerText(body.message)) failure.message = body.message;
  else if (response.status === 429) markRateLimited(failure);
  else markServerFallback(failure);
  if (typeof body.errorCode === 'string') failure.errorCode = body.errorCode;
  if (isInterviewMode(body.activeMode)) failure.activeMode = body.activeMode;
}

/** Who asked for bytes gets the refusal in bytes too, though it is JSON like any other. */
function readBody(body: unknown): unknown {
  if (!(body instanceof ArrayBuffer || ArrayBuffer.isView(body))) return body;
  try {
    return JSON.parse(new TextDecoder().decode(body));
  } catch {
    return undefined;
  }
}
