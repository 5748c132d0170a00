import { bearer, type Connection } from '#shared/api/connection';
import { isApiFailure, isKeptBack } from '#shared/api/failure';
import type { RawReply } from '#shared/api/raw-reply';
import type { SttChannel } from '#shared/audio/channel';
import { type CredentialsRequest, recognitionEndpoints } from '#shared/endpoints/recognition';
import { INTERVIEW_TAKEN_OVER, takenOverFromBody } from '#shared/interview/takeover';
import {
  type CredentialsReason,
  parseSttCredentials,
  type SttCredentials,
  SttCredentialsParseError,
} from '#shared/recognition/credentials';
import { signalInterviewTakenOver } from '../activity/interview-takeover-signal';
import { systemClock } from '../time/system-clock';

const INTERVIEW_PAUSED = 'INTERVIEW_PAUSED';

/**
 * The first two end all recognition. "disabled" ends one channel's, or keeps it from the other provider.
 * The last is tried again.
 */
type CredentialsFailureKind = 'auth-expired' | 'ended' | 'disabled' | 'retryable';

export type CredentialsSource = (
  channel: SttChannel,
  reason: CredentialsReason,
) => Promise<SttCredentials>;

export interface CredentialsClientOptions {
  /** Without a token of its own. */
  server: Connection;
  interviewId: string;
  /** Read before every request: a new token is used at once, and a cleared one stops them. */
  getToken(): string | null | undefined;
  /** Tells the server that the interview runs, when it believes it paused. */
  onPaused?(): Promise<unknown>;
  wallClock?(): number;
}

export class SttCredentialsError extends Error {
  override readonly name = 'SttCredentialsError';
  readonly kind: CredentialsFailureKind;
  /** 0 when no whole reply came. */
  readonly status: number;
  readonly errorCode: string | undefined;

  constructor(kind: CredentialsFailureKind, status: number, errorCode?: string) {
    super(`stt credentials ${kind} (status=${status}${errorCode ? ` code=${errorCode}` : ''})`);
    this.kind = kind;
    this.status = status;
    this.errorCode = errorCode;
  }
}

function classifyCredentialsFailure(status: number, errorCode?: string): CredentialsFailureKind {
  switch (status) {
    case 400:
      return 'disabled';
    case 401:
      return 'auth-expired';
    case 403:
      return 'ended';
    case 404:
      // Without this code it is the endpoint that the server doesn't know.
      return errorCode === 'INTERVIEW_NOT_FOUND' ? 'ended' : 'disabled';
    case 409:
      return errorCode === INTERVIEW_TAKEN_OVER ? 'ended' : 'retryable';
    case 429:
      return errorCode === 'STT_ISSUE_LIMIT' ? 'disabled' : 'retryable';
    case 503:
      return errorCode === 'STT_DISABLED' || errorCode === 'STT_NOT_CONFIGURED'
        ? 'disabled'
        : 'retryable';
    default:
      return 'retryable';
  }
}

async function refusalOf(reply: RawReply): Promise<SttCredentialsError> {
  const { status } = reply;
  const failure = await reply.failure();
  if (isKeptBack(failure)) return new SttCredentialsError('retryable', 0);
  const { body, errorCode } = failure;
  const takeover = takenOverFromBody(status, body);
  if (takeover) signalInterviewTakenOver(takeover);
  return new SttCredentialsError(classifyCredentialsFailure(status, errorCode), status, errorCode);
}

async function ask(
  { server, getToken, wallClock = systemClock.now }: CredentialsClientOptions,
  request: CredentialsRequest,
): Promise<SttCredentials> {
  const token = getToken();
  if (!token) throw new SttCredentialsError('auth-expired', 401);
  const reply = await server
    .with(bearer(token))
    .open(recognitionEndpoints.credentials(request))
    .catch(() => Promise.reject(new SttCredentialsError('retryable', 0)));
  if (!reply.ok) throw await refusalOf(reply);

  try {
    const body = await reply.serverJson();
    const dateMs = Date.parse(reply.headers.get('Date') ?? '');
    const serverDateMs = Number.isNaN(dateMs) ? null : dateMs;
    return parseSttCredentials(body, { localNowMs: wallClock(), serverDateMs });
  } catch (error) {
    // A page or a body that broke off says something about the line, and nothing about the server's will.
    if (isApiFailure(error, 'network', 'timeout', 'foreign'))
      throw new SttCredentialsError('retryable', 0);
    const field = error instanceof SttCredentialsParseError ? error.field : 'body';
    throw new SttCredentialsError('disabled', reply.status, `INVALID_RESPONSE:${field}`);
  }
}

/** Asks the server for a channel's credentials. Every failure says what can be done next. */
export function createSttCredentialsClient(options: CredentialsClientOptions): CredentialsSource {
  return async (channel, reason) => {
    const request = { interviewId: options.interviewId, channel, reason };
    try {
      return await ask(options, request);
    } catch (error) {
      const seemsPaused =
        error instanceof SttCredentialsError &&
        error.status === 409 &&
        error.errorCode === INTERVIEW_PAUSED;
      if (!seemsPaused || !options.onPaused) throw error;
      await options.onPaused();
      return ask(options, request);
    }
  };
}
