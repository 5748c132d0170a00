import { markServerFallback } from '#shared/api/server-error-fallback';
import type { LoginResult, RefreshedTokens } from '#shared/api/session';
import { isRecord } from '#shared/base/is-record';
import { isUserProfile } from './session-record';

/**
 * A network that asks for its own login first answers everything with its page and the status 200.
 * Taken at its word, that page would replace a good session by none.
 */
export function readLogin(reply: unknown): LoginResult {
  if (isRecord(reply) && isToken(reply.token) && isUserProfile(reply.user)) {
    return reply as unknown as LoginResult;
  }
  throw unreadable();
}

export function readTokens(reply: unknown): RefreshedTokens {
  if (isRecord(reply) && isToken(reply.token) && isToken(reply.refreshToken)) {
    return { token: reply.token, refreshToken: reply.refreshToken };
  }
  throw unreadable();
}

function isToken(value: unknown): value is string {
  return typeof value === 'string' && value !== '';
}

function unreadable(): Error {
  const error = new Error();
  markServerFallback(error);
  return error;
}
