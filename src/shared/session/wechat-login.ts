import { isRateLimited, isServerFallback } from '#shared/api/server-error-fallback';
import { isRecord } from '#shared/base/is-record';

/**
 * What people read when a step of a login has failed: the server's own words when they are meant for
 * people, else what the form says.
 */
export function loginErrorText(raw: unknown, fallback: string): string {
  const said = isRecord(raw) ? raw.message : raw;
  const text = typeof said === 'string' ? said.trim() : '';
  if (isRateLimited(raw)) return text;
  return !isServerFallback(raw) && /\p{Script=Han}/u.test(text) ? text : fallback;
}
