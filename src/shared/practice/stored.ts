import * as v from 'valibot';
import {
  type PageStorage,
  readStored,
  readStoredJson,
  tryToStore,
} from '#shared/base/page-storage';
import { PRACTICE_CONFIG_KEY_PREFIX } from '#shared/launch/last-config';
import { PRACTICE_SPEECH_RATES } from './config';
import { INTERVIEWER_STYLES, PRACTICE_TYPES } from './records';

/** What page storage remembers of each user's practices. Without a user it remembers nothing. */

const CONSENT = 'qv.practice.consent.';
const VOICE_TIP = 'qv.practice.voiceTip.';
const FIRST_DONE = 'qv.practice.firstDone.';

const storedConfig = v.object({
  resumeId: v.string(),
  position: v.string(),
  company: v.string(),
  jd: v.string(),
  practiceType: v.picklist(PRACTICE_TYPES),
  interviewerStyle: v.picklist(INTERVIEWER_STYLES),
  voice: v.boolean(),
  speechRate: v.picklist(PRACTICE_SPEECH_RATES),
  useKnowledge: v.boolean(),
  knowledgeBaseIds: v.exactOptional(v.pipe(v.array(v.string()), v.readonly())),
});

/** The set-up with which the last practice was started. */
export type PracticeConfig = v.InferOutput<typeof storedConfig>;

export function loadPracticeConfig(storage: PageStorage, userId: string): PracticeConfig | null {
  if (!userId) return null;
  const stored = readStoredJson(storage, PRACTICE_CONFIG_KEY_PREFIX + userId);
  const read = v.safeParse(storedConfig, stored);
  return read.success ? read.output : null;
}

/** Stores only the members above, though it may get a whole form. */
export function savePracticeConfig(storage: PageStorage, userId: string, config: PracticeConfig) {
  const { knowledgeBaseIds: ids = [], ...members } = config;
  const stored = { ...members, ...(ids.length > 0 && { knowledgeBaseIds: ids }) };
  const text = JSON.stringify(stored, Object.keys(storedConfig.entries));
  if (userId) tryToStore(storage, PRACTICE_CONFIG_KEY_PREFIX + userId, text);
}

const isMarked =
  (prefix: string) =>
  (storage: PageStorage, userId: string): boolean =>
    userId !== '' && readStored(storage, prefix + userId) === '1';

const mark =
  (prefix: string) =>
  (storage: PageStorage, userId: string): void => {
    if (userId) tryToStore(storage, prefix + userId, '1');
  };

export const hasPracticeConsent = isMarked(CONSENT);
export const savePracticeConsent = mark(CONSENT);
export const hasFinishedFirstPractice = isMarked(FIRST_DONE);
export const markFirstPracticeFinished = mark(FIRST_DONE);
export const markPracticeVoiceTipSeen = mark(VOICE_TIP);

/** Where it can't be remembered, the tip would come back for ever: it counts as seen there. */
export function hasSeenPracticeVoiceTip(storage: PageStorage, userId: string): boolean {
  try {
    return !userId || storage.getItem(VOICE_TIP + userId) === '1';
  } catch {
    return true;
  }
}
