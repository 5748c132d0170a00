import * as v from 'valibot';
import { isRefusedForGood } from '#shared/api/failure';
import { isRecord } from '#shared/base/is-record';
import {
  keysWithPrefix,
  readStoredJson,
  removeStored,
  tryToStore,
} from '#shared/base/page-storage';
import { INPUT_MODES } from '#shared/practice/records';
import type { SpeechStats } from '#shared/practice/speech-stats';
import { api } from './api/api';
import { lastingStorage } from './lasting-storage';

/**
 * An answer that a practice's page held when it had to go, by server, user and session. It waits here
 * until its candidate comes back to the question, or the server has it.
 */

const PREFIX = 'practice-answer:v1:';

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

/** For whoever is about to end a practice, or to ask for its report. Fails if the server may take it later. */
export async function sendKeptAnswer(userId: string, sessionId: string): Promise<void> {
  const kept = keptAnswer(userId, sessionId);
  if (!kept) return;
  try {
    await api.submitPracticeAnswer(sessionId, kept.turnId, kept.request);
  } catch (error) {
    if (!isRefusedForGood(error)) throw error;
  }
  forgetAnswer(userId, sessionId);
}

/** Sends the last answers of all practices whose end the core still has to send. */
export async function sendLastAnswers(userId: string): Promise<void> {
  const prefix = prefixOf(userId);
  for (const key of keysWithPrefix(localStorage, prefix)) {
    const sessionId = key.slice(prefix.length);
    if (keptAnswer(userId, sessionId)?.isLast) await sendKeptAnswer(userId, sessionId);
  }
}

function prefixOf(userId: string): string {
  return `${PREFIX}${encodeURIComponent(api.getBaseURL())}:${encodeURIComponent(userId)}:`;
}
