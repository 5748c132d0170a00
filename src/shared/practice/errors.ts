/*
 * Translates a failed request into what a page shows: a code, a message and one action to offer.
 * The checks run from the specific to the general: a code from the server, a cancelled request,
 * trouble with the connection, and last the bare HTTP status. Codes are looked up in one table,
 * and those it lacks get a general text with a retry. The text for a busy server can also be asked
 * for on its own.
 */
import { isApiFailure, isKeptBack, isPassingTrouble } from '#shared/api/failure';
import type { InterviewMode } from '#shared/api/interview';
import { isUserFacingServerText } from '#shared/api/server-error-fallback';
import { type TextKey, t } from '#shared/text/i18n';

/** What a page offers after a failure. With "retry", nothing that was answered is lost. */
export type PracticeErrorAction = 'none' | 'back' | 'resume' | 'endPractice' | 'retry';

export interface PracticeError {
  /** The server's, or one of "CANCELED", "NETWORK", "HTTP_" with the status, and "UNKNOWN". */
  code: string;
  /** Empty where nothing is to be shown. */
  message: string;
  action: PracticeErrorAction;
  activeMode?: InterviewMode;
}

/**
 * A null text gives an empty message, so the page shows nothing for that code.
 */
const FIXED = new Map<string, readonly [TextKey | null, PracticeErrorAction]>([
  ['PRACTICE_DISABLED', ['practice.errors.disabled', 'none']],
  ['PRACTICE_DAILY_LIMIT', ['practice.errors.dailyLimit', 'back']],
  ['PRACTICE_RESUME_NOT_READY', ['practice.errors.resumeParsing', 'resume']],
  ['PRACTICE_SESSION_ENDED', ['practice.errors.ended', 'back']],
  ['PRACTICE_NOT_FOUND', ['practice.session.gone', 'back']],
  ['PRACTICE_REPORT_LIMIT', ['practice.errors.reviewLimit', 'none']],
  ['PRACTICE_TTS_UNAVAILABLE', [null, 'none']],
]);

const BUSY_STATUSES = [502, 503, 504];

export function practiceErrorFromApi(error: unknown): PracticeError {
  if (!isApiFailure(error)) return practiceErrorOfCode('UNKNOWN');
  // Without a status, 0 stands for a request that got no answer.
  const { errorCode: code, activeMode, status = 0 } = error;
  // Handled apart from the table, because text and action depend on what is running: a practice
  // can be ended from here, an interview can't.
  if (code === 'INTERVIEW_ALREADY_ACTIVE') {
    const [text, action] =
      activeMode === 'PRACTICE'
        ? (['practice.activeExists', 'endPractice'] as const)
        : (['practice.errors.interviewActive', 'none'] as const);
    return { code, message: t(text), action, ...(activeMode && { activeMode }) };
  }
  // A code from the server wins over the status: one that the table lacks, sent with a 503, gives
  // the general text and not the busy one.
  if (code) return practiceErrorOfCode(code);
  if (error.kind === 'aborted') return { code: 'CANCELED', message: '', action: 'none' };
  // Passing trouble counts as a network failure only without a status. A 503 that isn't kept back
  // goes on to the next check and becomes 'UNKNOWN', which also offers a retry.
  if (isKeptBack(error) || (status === 0 && isPassingTrouble(error))) {
    return { code: 'NETWORK', message: t('practice.errors.networkKept'), action: 'retry' };
  }
  // Only 4xx gets past this line, so the busy text below can only be the one for 429. A 404
  // without a code ends as 'HTTP_404' with the general text.
  if (status < 400 || status >= 500) return practiceErrorOfCode('UNKNOWN');
  const message = practiceBusyMessage(error) ?? t('practice.session.openFailedDesc');
  return { code: `HTTP_${status}`, message, action: 'none' };
}

export function practiceErrorOfCode(code: string): PracticeError {
  // 'UNKNOWN' has no entry on purpose of the lookup: it takes the same fallback as any unlisted
  // code.
  const [text, action] = FIXED.get(code) ?? (['practice.errors.somethingKept', 'retry'] as const);
  return { code, message: text ? t(text) : '', action };
}

/** The text for a server that is busy, or is asked too often; null for every other failure. */
export function practiceBusyMessage(error: unknown): string | null {
  if (!isApiFailure(error)) return null;
  const { status = 0, message, messageIsFallback } = error;
  // The server's words count only if they aren't a fallback text and are fit for users.
  const serverText = !messageIsFallback && isUserFacingServerText(message) ? message : undefined;
  if (status === 429) return serverText ?? t('practice.config.tooFrequent');
  if (!BUSY_STATUSES.includes(status)) return null;
  // Only a 503 may show the server's own words; 502 and 504 get the general text even if there are
  // some.
  return status === 503 && serverText ? serverText : t('practice.config.serverBusy');
}
