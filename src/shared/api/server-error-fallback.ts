import { isRecord } from '#shared/base/is-record';
import { t } from '#shared/text/i18n';

/** An error whose text was not the server's own, so that a page may put a better one in its place. */
interface FallbackMarks {
  message: string;
  messageIsFallback?: boolean;
  rateLimited?: boolean;
}

const serverFallbackMessage = (): string => t('common.serverError.fallback');
const rateLimitedMessage = (): string => t('common.serverError.rateLimited');

/** The server writes Chinese for people and English for developers. */
export function isUserFacingServerText(value: unknown): value is string {
  return typeof value === 'string' && /[\u4e00-\u9fff]/.test(value);
}

export function markServerFallback(error: FallbackMarks): void {
  error.message = serverFallbackMessage();
  error.messageIsFallback = true;
}

export function markRateLimited(error: FallbackMarks): void {
  error.message = rateLimitedMessage();
  error.messageIsFallback = true;
  error.rateLimited = true;
}

export function isServerFallback(value: unknown): boolean {
  return isRecord(value) && value.messageIsFallback === true;
}

export function isRateLimited(value: unknown): boolean {
  return isRecord(value) && value.rateLimited === true;
}
