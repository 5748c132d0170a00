import * as v from 'valibot';
import { isRecord } from '#shared/base/is-record';
import {
  keysWithPrefix,
  readStoredJson,
  removeStored,
  tryToStore,
} from '#shared/base/page-storage';
import { holdsUpEnd, sendLateAnswers } from '#shared/interview/late-answers';
import { INPUT_MODES } from '#shared/practice/records';
import type { SpeechStats } from '#shared/practice/speech-stats';
import { api } from './api/api';
import { lastingStorage } from './lasting-storage';

/**
 * An answer that a practice's page held when it had to go, by server, user and session. It waits here
 * until its candidate comes back to the question, or the server has it.
 */

const PREFIX = 'practice-answer:v1:';

/** After the end the server takes no answer any more. These tries outlast minutes of its trouble. */
const TRIES_BEFORE_END = 20;

const storedAnswer = v.object({
  turnId: v.string(),
  request: v.object({
    requestKey: v.string(),
    text: v.string(),
    inputMode: v.picklist(INPUT_MODES),
    durationMs: v.number(),
    speechStats: v.exactOptional(v.custom<SpeechStats>(isRecord)),
  }),
  /** The practice ends with it: the server has to have it before it hears of the end. */
  isLast: v.boolean(),
  /** How often the server has failed to save it, since the page had to go. */
  failures: v.exactOptional(v.number()),
});

export type KeptAnswer = Readonly<v.InferOutput<typeof storedAnswer>>;

export function keepAnswer(userId: string, sessionId: string, answer: KeptAnswer): void {
  tryToStore(lastingStorage, prefixOf(userId) + sessionId, JSON.stringify(answer));
}

export function keptAnswer(userId: string, sessionId: string): KeptAnswer | undefined {
  const read = v.safeParse(
    storedAnswer,
    readStoredJson(localStorage, prefixOf(userId) + sessionId),
  );
  return read.success ? read.output : undefined;
}

export function forgetAnswer(userId: string, sessionId: string): void {
  const key = prefixOf(userId) + sessionId;
  if (localStorage.getItem(key) !== null) removeStored(lastingStorage, key);
}

/**
 * For whoever is about to end a practice, or to ask for its report. Fails while that has to wait for
 * another try.
 */
export async function sendKeptAnswer(userId: string, sessionId: string): Promise<void> {
  const kept = keptAnswer(userId, sessionId);
  if (!kept) return;
  const late = { answers: [kept], failures: kept.failures ?? 0 };
  const left = await sendLateAnswers(late, ({ turnId, request }) =>
    api.submitPracticeAnswer(sessionId, turnId, request),
  );
  // Its candidate may have gone on with it meanwhile, or given it up.
  const now = keptAnswer(userId, sessionId);
  if (left.answers.length === 0) forgetAnswer(userId, sessionId);
  else if (now) keepAnswer(userId, sessionId, { ...now, failures: left.failures });
  if (holdsUpEnd(left, TRIES_BEFORE_END)) throw left.trouble;
}

/**
 * Sends the last answers of all practices whose end the core still has to send. Gives the practices
 * whose end has to wait for another try.
 */
export async function sendLastAnswers(userId: string): Promise<string[]> {
  const prefix = prefixOf(userId);
  const sessionIds = keysWithPrefix(localStorage, prefix)
    .map((key) => key.slice(prefix.length))
    .filter((sessionId) => keptAnswer(userId, sessionId)?.isLast);
  const sent = await Promise.allSettled(sessionIds.map((id) => sendKeptAnswer(userId, id)));
  return sessionIds.filter((_, index) => sent[index]?.status === 'rejected');
}

function prefixOf(userId: string): string {
  return `${PREFIX}${encodeURIComponent(api.getBaseURL())}:${encodeURIComponent(userId)}:`;
}
