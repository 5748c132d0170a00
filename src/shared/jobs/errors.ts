import { isServerFallback } from '#shared/api/server-error-fallback';
import { fieldsOf } from '#shared/base/is-record';
import { type TextKey, t } from '#shared/text/i18n';

const MESSAGES = new Map<unknown, TextKey>([
  ['JOB_TARGET_UNAVAILABLE', 'jobs.error.disabled'],
  ['JOB_TARGET_PAUSED', 'jobs.unavailable'],
  ['JOB_TARGET_GENERATION_FAILED', 'jobs.error.generateFailed'],
  ['JOB_TARGET_LIMIT', 'jobs.error.tooMany'],
  ['JOB_TARGET_NO_JD', 'jobs.error.noJd'],
  ['JOB_EXTRACT_EMPTY', 'jobs.add.notRecognized'],
  ['JOB_MATCH_DAILY_LIMIT', 'jobs.error.matchLimit'],
  ['TAILOR_IN_PROGRESS', 'jobs.error.generating'],
  ['TAILOR_PLACEHOLDER_UNFILLED', 'jobs.tailor.placeholderLeft'],
  ['REPHRASE_LIMIT', 'jobs.tailor.rephraseUsedUp'],
]);

/** What transports say to developers. */
const TECHNICAL = /^(Network Error$|Request failed)/;

/** What to tell people of a failed request about a job: its own words where they are meant for them. */
export function jobTargetErrorText(error: unknown, fallback = t('jobs.error.generic')): string {
  const { message, errorCode } = fieldsOf(error);
  const hasWords = typeof message === 'string' && message !== '' && !TECHNICAL.test(message);
  if (hasWords && !isServerFallback(error)) return message;
  const known = MESSAGES.get(errorCode);
  return known ? t(known) : fallback;
}
