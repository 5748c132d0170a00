/*
 * Loads and saves each user's guide records and pause setting, remembers which launch had its
 * setup check, and finds the signed-in user's id in the stored session. Records and settings share
 * one key layout, which `guideKey` builds and `parseGuideKey` takes apart, so a removal can pick
 * out one user's entries under the common prefix. Without storage or a user id, loads give
 * defaults, and saves and removals do nothing.
 */
import * as v from 'valibot';
import { fieldsOf } from '#shared/base/is-record';
import {
  readStored,
  readStoredJson,
  removeStoredWithPrefix,
  tryToStore,
} from '#shared/base/page-storage';
import { ifValid } from '#shared/base/schemas';
import { SESSION_KEY } from '#shared/session/session-key';
import type { GuideRecord } from './record';
import {
  count,
  flag,
  type GuideStorage,
  readFields,
  wholeNumber,
  writeFields,
} from './stored-fields';

const GUIDE_KEY_PREFIX = 'quorvel:guide:v1:';
/**
 * A user id may contain this, but a guide id must not, because parsing takes the first one as the
 * border.
 */
const USER_SEPARATOR = ':user:';
/** Stands in a key where a guide's id would. */
const SETTINGS_ID = '_settings';
/**
 * One entry for all users: it holds just the launch and user marked last.
 */
const SETUP_CHECKED_KEY = 'quorvel:guide-setup-checked';

const finite = ifValid(v.pipe(v.number(), v.finite()));

/**
 * Each field must cope with whatever was stored, because `readFields` uses `v.parse`, which throws
 * when a field fails. `flagsOf` can be used ahead of its place only as a hoisted function
 * declaration; a `const` would fail on load.
 */
const storedRecord = v.object({
  schema: v.fallback(v.literal(1), 1),
  shownCount: count,
  lastShownAt: finite,
  lastOccasion: ifValid(v.string()),
  completedVersion: finite,
  seenStepIds: v.pipe(
    v.fallback(v.array(v.unknown()), []),
    v.transform((ids) => ids.filter((id) => typeof id === 'string')),
  ),
  resumeStepIndex: ifValid(wholeNumber),
  resumeStepId: ifValid(v.pipe(v.string(), v.nonEmpty())),
  dontRemind: flag,
  dontRemindAt: finite,
  extra: v.pipe(v.optional(v.unknown(), null), v.transform(flagsOf)),
});

const storedSettings = v.object({ pausedAll: flag });
/**
 * Has no fallbacks, for it serves as a yes-or-no test of the shape before the id is read.
 */
const storedSession = v.object({ state: v.object({ user: v.object({ id: v.string() }) }) });

export type GuideSettings = v.InferOutput<typeof storedSettings>;
type UserId = string | null;

export function guideKey(guideId: string, userId: string): string {
  return GUIDE_KEY_PREFIX + guideId + USER_SEPARATOR + userId;
}

function guideSettingsKey(userId: string): string {
  return guideKey(SETTINGS_ID, userId);
}

export function parseGuideKey(key: string): { guideId: string; userId: string } | null {
  if (!key.startsWith(GUIDE_KEY_PREFIX)) return null;
  // After the prefix, `setup:user:other:user:u1` gives the guide `setup` and, with the rest joined
  // again, the user `other:user:u1`.
  const [guideId, ...rest] = key.slice(GUIDE_KEY_PREFIX.length).split(USER_SEPARATOR);
  const userId = rest.join(USER_SEPARATOR);
  return guideId && userId ? { guideId, userId } : null;
}

export function loadGuideRecord(
  storage: GuideStorage,
  userId: UserId,
  guideId: string,
): GuideRecord {
  return readFields(storedRecord, storage, userId && guideKey(guideId, userId));
}

export function saveGuideRecord(
  storage: GuideStorage,
  userId: UserId,
  guideId: string,
  record: GuideRecord,
): void {
  writeFields(storage, userId && guideKey(guideId, userId), record);
}

export function loadGuideSettings(storage: GuideStorage, userId: UserId): GuideSettings {
  return readFields(storedSettings, storage, userId && guideSettingsKey(userId));
}

export function saveGuideSettings(
  storage: GuideStorage,
  userId: UserId,
  { pausedAll }: GuideSettings,
) {
  writeFields(storage, userId && guideSettingsKey(userId), { pausedAll });
}

export function clearAllGuidesForUser(storage: GuideStorage, userId: UserId): void {
  removeGuides(storage, userId);
}

/** Guides that were paused stay paused. */
export function resetGuideProgressForUser(storage: GuideStorage, userId: UserId): void {
  // Settings lie under the guides' prefix with an id of their own, so they would go too if they
  // weren't spared by name.
  removeGuides(storage, userId, SETTINGS_ID);
}

export function isSetupCheckedForLaunch(
  storage: GuideStorage,
  launchId: string | null,
  userId: UserId,
) {
  if (!storage || !launchId || !userId) return false;
  return readStored(storage, SETUP_CHECKED_KEY) === `${launchId}|${userId}`;
}

export function markSetupCheckedForLaunch(
  storage: GuideStorage,
  launchId: string | null,
  userId: UserId,
) {
  if (storage && launchId && userId)
    tryToStore(storage, SETUP_CHECKED_KEY, `${launchId}|${userId}`);
}

/** Who is signed in, for a window that has no need of the session itself. */
export function readAuthUserId(storage: GuideStorage): UserId {
  const session = storage && readStoredJson(storage, SESSION_KEY);
  // An empty id becomes null as well, so callers have one value for nobody.
  return (v.is(storedSession, session) && session.state.user.id) || null;
}

function removeGuides(storage: GuideStorage, userId: UserId, sparedId?: string): void {
  if (!storage) return;
  removeStoredWithPrefix(storage, GUIDE_KEY_PREFIX, (key) => {
    const owner = parseGuideKey(key);
    // Comparing the parsed owner keeps apart users whose ids end alike. A null user matches no
    // key, and without `sparedId` the settings are removed too.
    return owner?.userId === userId && owner.guideId !== sparedId;
  });
}

function flagsOf(stored: unknown): Record<string, boolean> {
  // `{"audioOk":true,"x":"yes"}` becomes `{"audioOk":true}`, and an array such as `[true]` gives
  // an empty object.
  const entries = Object.entries(fieldsOf(stored));
  return Object.fromEntries(
    entries.filter((entry): entry is [string, boolean] => typeof entry[1] === 'boolean'),
  );
}
