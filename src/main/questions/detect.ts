import { isApiFailure } from '#shared/api/failure';
import { isRecord } from '#shared/base/is-record';
import { answerEndpoints } from '#shared/endpoints/answers';
import type { AnswerRoad } from './road';

export const DETECT_TIMEOUT_MS = 2000;
/** The question stands at the end, behind what leads up to it. */
const MAX_CHECKED_CHARS = 1000;

export interface DetectResult {
  isQuestion: boolean;
  refinedQuestion?: string;
  /** The check was not made, or was made for an interview that is over. */
  skipped?: true;
}

const DETECT_SKIPPED: DetectResult = { isQuestion: false, skipped: true };

function verdictOf(body: unknown): DetectResult | undefined {
  const verdict = isRecord(body) ? (body.data ?? body) : undefined;
  if (!isRecord(verdict) || typeof verdict.isQuestion !== 'boolean') return undefined;
  const { isQuestion, refinedQuestion } = verdict;
  return { isQuestion, ...(typeof refinedQuestion === 'string' && { refinedQuestion }) };
}

/** Asks the server whether doubtful words are a question. Gives nothing when it could not say. */
export async function detectVoiceQuestion(
  { live, server }: AnswerRoad,
  text: string,
): Promise<DetectResult | undefined> {
  const { authToken, interviewIdRef, audioContextRevision } = live;
  const words = text.trim().slice(-MAX_CHECKED_CHARS);
  if (live.authExpiredTerminated || !authToken || !interviewIdRef || !words) return DETECT_SKIPPED;

  const call = answerEndpoints.detectQuestion(interviewIdRef, words, DETECT_TIMEOUT_MS);
  const outcome = await server(authToken)
    .send(call)
    .catch((error: unknown) => error);
  if (live.audioContextRevision !== audioContextRevision) return DETECT_SKIPPED;
  if (!isApiFailure(outcome)) return verdictOf(outcome);
  if (outcome.status !== 401) return undefined;
  live.notifyAuthExpired(outcome.errorCode);
  return DETECT_SKIPPED;
}
