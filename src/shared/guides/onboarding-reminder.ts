/*
 * Remembers for each user that the first steps were put off, and in how many launches home has
 * reminded of them. Arming starts the count afresh, taking the banner advances it, and clearing
 * removes the entry. No limit is kept here: `shouldShowOnboardingReminder` gets the count and
 * decides.
 */
import * as v from 'valibot';
import { removeStored } from '#shared/base/page-storage';
import { ifValid } from '#shared/base/schemas';
import { shouldShowOnboardingReminder } from '#shared/privacy/privacy-views';
import { count, flag, type GuideStorage, readFields, writeFields } from './stored-fields';

const ONBOARDING_REMINDER_PREFIX = 'quorvel:onboarding-reminder:v1:';

const storedReminder = v.object({
  /** The user has left the first steps for later. */
  armed: flag,
  shownLaunches: count,
  lastLaunchId: ifValid(v.string()),
});

type OnboardingReminder = v.InferOutput<typeof storedReminder>;

/**
 * A null or empty user id comes back as it is; reads then give the defaults, and writes do
 * nothing.
 */
const keyOf = (userId: string | null) => userId && ONBOARDING_REMINDER_PREFIX + userId;

export function readOnboardingReminder(storage: GuideStorage, userId: string | null) {
  return readFields(storedReminder, storage, keyOf(userId));
}

export function armOnboardingReminder(storage: GuideStorage, userId: string | null): void {
  // Replaces the whole entry and leaves out `lastLaunchId`, so even a launch that was counted
  // before is new again.
  writeFields(storage, keyOf(userId), { armed: true, shownLaunches: 0 });
}

export function clearOnboardingReminder(storage: GuideStorage, userId: string | null): void {
  const key = keyOf(userId);
  if (storage && key) removeStored(storage, key);
}

/** Whether home reminds of the first steps now. A launch in which it does is counted, once. */
export function takeOnboardingBanner(
  storage: GuideStorage,
  userId: string | null,
  launchId: string | null,
  facts: { completed: boolean; disabled: boolean; interviewActive: boolean },
): boolean {
  const { armed, shownLaunches, lastLaunchId } = readOnboardingReminder(storage, userId);
  if (!launchId || !armed) return false;
  const isNewLaunch = lastLaunchId !== launchId;
  // The present launch is included before asking: in the third one, a stored 2 becomes 3, and
  // asking again in that launch still gives 3.
  const remindLaterCount = shownLaunches + Number(isNewLaunch);
  const shows = shouldShowOnboardingReminder({ ...facts, remindLaterCount }, facts);
  if (shows && isNewLaunch) {
    const counted = { armed, shownLaunches: remindLaterCount, lastLaunchId: launchId };
    writeFields(storage, keyOf(userId), counted);
  }
  return shows;
}

/** Whoever has said "later" isn't sent there again, even after the last reminder. */
export function reminderSuppressesGate({ armed }: OnboardingReminder): boolean {
  return armed;
}
