import { ApiFailure } from '#shared/api/failure';
import type { RawReply } from '#shared/api/raw-reply';
import { parseJson } from '#shared/base/parse-json';
import type { ScreenshotAnalyzeError } from '#shared/screenshot/events';
import { t } from '#shared/text/i18n';

/** An envelope is far shorter; a proxy's error page may be of any length. */
const REFUSAL_READ_CHARACTERS = 8192;
const REFUSAL_LOG_CHARACTERS = 500;

const CONTENT_BLOCKED = 'CONTENT_BLOCKED';

export type AnalysisFailure = Omit<ScreenshotAnalyzeError, 'requestId' | 'phase'>;

/** What a reply with a status other than 2xx means. The server's own troubles are not the user's. */
export async function failureOfReply(reply: RawReply): Promise<AnalysisFailure> {
  const { status } = reply;
  const text = await beginningOf(reply);
  console.error(`[Screenshot] HTTP ${status}`, text.slice(0, REFUSAL_LOG_CHARACTERS));
  const { message, errorCode } = new ApiFailure({ status, body: parseJson(text) });
  return {
    message,
    userFacing: status >= 400 && status < 500,
    ...(errorCode === CONTENT_BLOCKED && { code: CONTENT_BLOCKED }),
  };
}

/** What a record of the type "error" means. */
export function failureOfRecord(record: Record<string, unknown>): AnalysisFailure {
  const said = typeof record.message === 'string' ? record.message : '';
  if (record.errorCode !== CONTENT_BLOCKED) return { message: said || 'unknown error' };
  const message = said || t('system.answer.contentBlocked');
  return { message, code: CONTENT_BLOCKED, userFacing: true };
}

async function beginningOf(reply: RawReply): Promise<string> {
  let text = '';
  try {
    for await (const piece of reply.texts()) {
      text += piece;
      if (text.length > REFUSAL_READ_CHARACTERS) break;
    }
  } catch {
    // The status counts even without a body.
  }
  return text;
}
