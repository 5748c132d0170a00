/*
 * Gathers what the self-check before an interview needs to know: the profile, the chosen devices,
 * the permissions, the place of the app and other privacy issues. Questions to the core are put
 * under a time limit, so a silent core can't hold up the dialog. The status from readGuideStatus
 * is also the input of readAppLocation, which therefore has to come second.
 */
import type { SelfCheckInput } from '#shared/launch/start-selfcheck';
import type { PermissionGuideStatus } from '#shared/permissions/permission';
import { guideStatusFromChecks } from '#shared/permissions/permission-guide';
import type { PrivacyItem } from '#shared/privacy/privacy-status';
import { privacyIssues, SELF_CHECK_OTHER_KEYS } from '#shared/privacy/privacy-views';
import { type Clock, ifInTime } from '#shared/time/clock';
import { chosenDevices } from '../../frame/audio-preview';
import { core } from '../../frame/bridge';
import { useAuthStore } from '../../frame/session/auth-store';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import type { SelfCheckDeps } from './start-selfcheck-run';
import { playSelfCheckTone } from './test-tone';

const CORE_ANSWER_LIMIT_MS = 3000;
const APP_LOCATION_LIMIT_MS = 2000;

/** All that the dialog of the self-check shows. */
export interface Findings {
  input: SelfCheckInput;
  /** What the rows don't cover and needs the user too. */
  others: PrivacyItem[];
  guide: PermissionGuideStatus | undefined;
  appPath: string | undefined;
}

/**
 * The devices are read from the store when this is called. A device chosen later needs a new call.
 */
export function pageSelfCheckDeps(clock: Clock, claimPreview: () => boolean): SelfCheckDeps {
  return {
    core: core(),
    clock,
    playTestTone: playSelfCheckTone,
    loadProfile,
    devices: chosenDevices(usePreferencesStore.getState().audio),
    claimPreview,
  };
}

/** The signed-in user, after the server has been asked. */
export async function loadProfile() {
  await useAuthStore.getState().refreshProfile();
  return useAuthStore.getState().user;
}

/** Nothing for somebody who has asked not to be reminded. */
export async function readOtherPrivacyIssues(clock: Clock): Promise<PrivacyItem[]> {
  // An empty list has three sources: reminders are off, no status came, or there is nothing to
  // report. The caller can't tell them apart.
  if (!usePreferencesStore.getState().interview.preflightCheck) return [];
  const status = await ifInTime(clock, CORE_ANSWER_LIMIT_MS, core().invoke('privacy:status'));
  return status ? privacyIssues(status, SELF_CHECK_OTHER_KEYS) : [];
}

export async function readGuideStatus(clock: Clock): Promise<Findings['guide']> {
  const { invoke, platform, osVersion } = core();
  const inTime = <Reply>(request: Promise<Reply>) => ifInTime(clock, CORE_ANSWER_LIMIT_MS, request);
  const status = await inTime(invoke('permission:guide-status'));
  if (status) return status;
  // Reached when the full status is missing. Both checks are asked at once, so this waits for one
  // more limit and not two: at worst about 3000 + 3000 = 6000 ms in all.
  const [screen, microphone] = await Promise.all([
    inTime(invoke('permission:check', 'screen')),
    inTime(invoke('permission:check', 'microphone')),
  ]);
  return guideStatusFromChecks(platform, screen, microphone, osVersion);
}

export async function readAppLocation(
  clock: Clock,
  guide: Findings['guide'],
): Promise<string | undefined> {
  // The path is asked for just on macOS, and not when the guide had to be put together from single
  // checks.
  if (guide?.platform !== 'darwin' || guide.fromChecks) return undefined;
  return ifInTime(clock, APP_LOCATION_LIMIT_MS, core().invoke('permission:app-location'));
}
