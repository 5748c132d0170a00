import * as v from 'valibot';
import {
  type PageStorage,
  readStoredJson,
  removeStored,
  removeStoredWithPrefix,
  tryToStore,
} from '#shared/base/page-storage';
import { ifValid } from '#shared/base/schemas';

/** Launch page and practice set-up remember what each user chose last; the user's id follows. */
const LAST_CONFIG_KEY_PREFIX = 'quorvel:last-interview-config:user:';
export const PRACTICE_CONFIG_KEY_PREFIX = 'quorvel:last-practice-config:user:';

/** From when the configuration was kept once for everybody. */
const LEGACY_LAST_CONFIG_KEY = 'quorvel:last-interview-config';

/** The form has a default for these, so one that is damaged doesn't cost the rest. */
const dispensable = ifValid(v.string());

const storedConfig = v.object({
  resumeId: v.string(),
  position: v.string(),
  /** As the job says or the user chose; null where it was detected. */
  positionCategory: v.fallback(v.nullable(v.string()), null),
  company: v.string(),
  jd: v.string(),
  round: v.string(),
  answerDepth: dispensable,
  answerTone: dispensable,
  /** What the settings said then, as far as that wasn't the usual. */
  defaultAnswerDepth: dispensable,
  defaultAnswerTone: dispensable,
});

export type LastInterviewConfig = v.InferOutput<typeof storedConfig>;

export function lastConfigKey(userId: string): string {
  return LAST_CONFIG_KEY_PREFIX + userId;
}

export function loadLastConfig(storage: PageStorage, userId: string): LastInterviewConfig | null {
  if (!userId) return null;
  const read = v.safeParse(storedConfig, readStoredJson(storage, lastConfigKey(userId)));
  return read.success ? read.output : null;
}

export function saveLastConfig(
  storage: PageStorage,
  userId: string,
  config: LastInterviewConfig,
): void {
  if (userId) tryToStore(storage, lastConfigKey(userId), JSON.stringify(config));
}

export function removeLegacyLastConfig(storage: PageStorage): void {
  removeStored(storage, LEGACY_LAST_CONFIG_KEY);
}

/**
 * Résumé, company and job of the people who used this computer: gone once they sign out, or somebody
 * else signs in.
 */
export function clearAllLastConfigs(storage: PageStorage, exceptOfUserId?: string): void {
  for (const prefix of [LAST_CONFIG_KEY_PREFIX, PRACTICE_CONFIG_KEY_PREFIX]) {
    removeStoredWithPrefix(storage, prefix, (key) => key !== prefix + exceptOfUserId);
  }
  removeLegacyLastConfig(storage);
}
