import { post } from '#shared/api/call';
import type { SttChannel } from '#shared/audio/channel';
import {
  CLIENT_CAPABILITIES,
  CLIENT_CAPABILITIES_HEADER,
  type CredentialsReason,
  SPEECH_CODES_HEADER,
  SPEECH_CODES_NEUTRAL,
} from '#shared/recognition/credentials';
import type { SttReportBody } from '#shared/recognition/usage';

const CREDENTIALS_TIMEOUT_MS = 10_000;
const STT_REPORT_TIMEOUT_MS = 5000;

export interface CredentialsRequest {
  interviewId: string;
  channel: SttChannel;
  reason: CredentialsReason;
}

/** Only the core asks these. */
export const recognitionEndpoints = {
  /**
   * A server whose recognition is off says so with a 503 and `STT_DISABLED`. A 501 would be tried again
   * for good, and a 403 says that the interview is over.
   */
  credentials: (request: CredentialsRequest) =>
    post('/stt/credentials', request, {
      headers: {
        [SPEECH_CODES_HEADER]: SPEECH_CODES_NEUTRAL,
        [CLIENT_CAPABILITIES_HEADER]: CLIENT_CAPABILITIES,
      },
      timeoutMs: CREDENTIALS_TIMEOUT_MS,
    }),
  report: (body: SttReportBody) => post('/stt/report', body, { timeoutMs: STT_REPORT_TIMEOUT_MS }),
};
