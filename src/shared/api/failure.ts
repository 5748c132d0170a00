import { isRecord } from '#shared/base/is-record';
import { failureStatus } from './failure-status';
import { type InterviewMode, isInterviewMode } from './interview';
import {
  isUserFacingServerText,
  markRateLimited,
  markServerFallback,
} from './server-error-fallback';

const TIMED_OUT_MESSAGE = '请求超时，请稍后重试';
const NO_CONNECTION_MESSAGE = '网络异常，请检查网络后重试';

export type FailureKind =
  /** The server answered with a status other than 2xx. */
  | 'status'
  /** No connection, a connection that broke, or a redirect where none is allowed. */
  | 'network'
  /** Something on the way has answered in the server's place: a hotel's network, or a firewall. */
  | 'foreign'
  /** The call's `timeoutMs` ran out. */
  | 'timeout'
  /** Nothing arrived for the call's `idleMs`. */
  | 'idle'
  /** The caller called it off. */
  | 'aborted'
  /** The body is longer than the call's `maxBytes`. */
  | 'too-large'
  /** The body isn't the UTF-8, the JSON or the list that its reader insists on. */
  | 'unreadable';

/** What the server said when it turned a call down. */
interface FailedReply {
  readonly status: number;
  /** As JSON; nothing when it was none. */
  readonly body: unknown;
  /** The body was neither JSON nor empty: a page of HTML, or a router's line of text. */
  readonly isPage?: boolean;
}

/**
 * A call that failed: its `message` can be shown as it is. It holds nothing of the request, so no
 * token and no password gets into a log with it.
 */
export class ApiFailure extends Error {
  override readonly name = 'ApiFailure';
  readonly kind: FailureKind;
  /** Only a failure of the kind "status" has one, and the members below. */
  readonly status: number | undefined;
  readonly body: unknown;
  readonly isPage: boolean = false;
  /** What a program can act on. */
  readonly errorCode: string | undefined;
  /** Which kind of session runs already, when that is why the request was refused. */
  readonly activeMode: InterviewMode | undefined;
  /** The `data` of the envelope. */
  readonly data: unknown;
  /** The text is ours, not the server's: a page that knows a better one shows that. */
  messageIsFallback?: boolean;
  rateLimited?: boolean;

  constructor(what: Exclude<FailureKind, 'status'> | FailedReply, options?: ErrorOptions) {
    super(NO_CONNECTION_MESSAGE, options);
    if (typeof what === 'string') {
      this.kind = what;
      if (what === 'timeout' || what === 'idle') this.message = TIMED_OUT_MESSAGE;
      if (what === 'too-large' || what === 'unreadable') markServerFallback(this);
      return;
    }
    const { message, errorCode, activeMode, data } = isRecord(what.body) ? what.body : NO_ENVELOPE;
    this.kind = 'status';
    this.status = what.status;
    this.body = what.body;
    this.isPage = what.isPage ?? false;
    this.data = data;
    if (typeof errorCode === 'string') this.errorCode = errorCode;
    if (isInterviewMode(activeMode)) this.activeMode = activeMode;
    if (isUserFacingServerText(message)) this.message = message;
    else if (what.status === 429) markRateLimited(this);
    else markServerFallback(this);
  }
}

const NO_ENVELOPE: Record<string, unknown> = {};

/** Whether this is the failure of a call; with kinds, of one of those. */
export function isApiFailure(error: unknown, ...kinds: FailureKind[]): error is ApiFailure {
  return error instanceof ApiFailure && (kinds.length === 0 || kinds.includes(error.kind));
}

/** A time-out (408) and too many requests (429) are no decision; what isn't offered at all (501) is one. */
export function isRefusalStatus(status = 0): boolean {
  if (status === 501) return true;
  return status >= 400 && status < 500 && status !== 408 && status !== 429;
}

/**
 * Whether the server has decided against a request, so that repeating it is no use. What somebody else says
 * in its place is no decision. That it offers no such service (501) is one in any words.
 */
export function isRefusal(error: unknown): boolean {
  const status = failureStatus(error);
  return isRefusalStatus(status) && (status === 501 || !isKeptBack(error));
}

/** Whether the server says that there is no such thing. */
export function isMissing(error: unknown): boolean {
  return failureStatus(error) === 404 && !isKeptBack(error);
}

/** Whether the server has no such endpoint. Many a framework says that in plain text or with a page. */
export function isNotOffered(error: unknown): boolean {
  const status = failureStatus(error);
  return status === 404 || status === 501;
}

/** Never a server's own: a network says 511 until somebody logs in there, a common firewall the others. */
const FIREWALL_STATUSES: readonly unknown[] = [511, 566, 567];

/**
 * Whether a firewall, a hotel's network or a router keeps a request from the server, which might well take
 * it. Its page or text may come with a 403, 404, 405 or 501. With a 502 it would be the gateway's, and a 401
 * speaks of the session.
 */
export function isKeptBack(error: unknown): boolean {
  if (!isApiFailure(error)) return false;
  if (error.kind === 'foreign' || FIREWALL_STATUSES.includes(error.status)) return true;
  return error.isPage && isRefusalStatus(error.status) && error.status !== 401;
}

/** Whether a write will never be taken, not even after the next login. */
export function isRefusedForGood(error: unknown): boolean {
  return isRefusal(error) && failureStatus(error) !== 401 && !isKeptBack(error);
}

/** Whether a call failed for a reason that may pass by itself: the line, or the server's own trouble. */
export function isPassingTrouble(error: unknown): boolean {
  const hasAnswer = failureStatus(error) !== undefined;
  return hasAnswer
    ? !isRefusal(error)
    : isApiFailure(error, 'network', 'foreign', 'timeout', 'idle');
}

/** A gateway says these of a server that may be at work all the same. */
const GATEWAY_STATUSES: readonly unknown[] = [502, 504];

/** Whether a write may have done its work all the same: no decision of the server has come back. */
export function isLostReply(error: unknown): boolean {
  const status = failureStatus(error);
  if (status !== undefined) return GATEWAY_STATUSES.includes(status);
  return isApiFailure(error) && error.kind !== 'aborted';
}
