/*
 * Turns permission states, counts and the knowledge probe into the facts about a user's setup, and
 * decides whether home gives way to the setup guide. The two permission functions name what can be
 * done next, and `setupFacts` takes `done` to mean granted. The gate works in two stages: path and
 * launch say whether to check at all, then the guide's remaining steps say whether to redirect.
 */
import {
  type KnowledgeProbe,
  knowledgeEntryVisible,
  knowledgeHasData,
} from '#shared/knowledge/probe';
import type { PermissionStatus } from '#shared/permissions/permission';
import { type GuideContext, shouldShow, visibleSteps } from './engine';
import type { GuideRecord } from './record';
import type { GuideDefinition, GuidePlatform } from './registry';

export const SETUP_PROBE_TIMEOUT_MS = 3000;
export const INTERVIEW_PROBE_TIMEOUT_MS = 1500;
/** Whatever hangs, home shows after this. */
export const SETUP_GATE_TIMEOUT_MS = SETUP_PROBE_TIMEOUT_MS + 500;

export type PermissionAction = 'done' | 'request' | 'open-settings' | 'blocked';

export interface SetupFacts {
  micGranted: boolean;
  screenGranted: boolean;
  audioOk: boolean;
  hasResume: boolean;
  knowledgeNav: boolean;
  hasKnowledge: boolean;
}

/**
 * With `not-determined`, Windows gives `done` and so counts as granted, while a denial leads to
 * the settings on both platforms.
 */
export function micAction(status: PermissionStatus, platform: GuidePlatform): PermissionAction {
  if (status === 'granted') return 'done';
  if (status === 'restricted') return 'blocked';
  if (status === 'denied') return 'open-settings';
  // Windows asks no question for each application.
  return platform === 'mac' ? 'request' : 'done';
}

/**
 * Unlike the microphone, the screen is `done` on Windows whatever the status, even `denied`.
 */
export function screenAction(status: PermissionStatus, platform: GuidePlatform): PermissionAction {
  if (platform === 'win' || status === 'granted') return 'done';
  if (status === 'restricted') return 'blocked';
  return status === 'not-determined' ? 'request' : 'open-settings';
}

export function setupFacts(found: {
  platform: GuidePlatform;
  micStatus: PermissionStatus;
  screenStatus: PermissionStatus;
  audioOk: boolean;
  resumeCount: number;
  interviewCount?: number | undefined;
  knowledge: KnowledgeProbe;
}): SetupFacts {
  // An unknown interview count is taken as 0, so it can't stand in for a passed sound test, as one
  // or more interviews do.
  const { platform, interviewCount = 0 } = found;
  return {
    micGranted: micAction(found.micStatus, platform) === 'done',
    screenGranted: screenAction(found.screenStatus, platform) === 'done',
    audioOk: found.audioOk || interviewCount > 0,
    hasResume: found.resumeCount > 0,
    knowledgeNav: knowledgeEntryVisible(found.knowledge),
    hasKnowledge: knowledgeHasData(found.knowledge),
  };
}

export function setupGateMode(pathname: string, checkedThisLaunch: boolean): 'check' | 'pass' {
  return pathname === '/' && !checkedThisLaunch ? 'check' : 'pass';
}

export function setupGateShouldRedirect(
  guide: GuideDefinition,
  record: GuideRecord,
  context: GuideContext,
): boolean {
  // Both conditions are needed: a guide can be due with only optional steps left, such as
  // `practice`, and those alone redirect nobody.
  return (
    shouldShow(guide, record, context) &&
    visibleSteps(guide, record, context).some(({ step }) => step.required)
  );
}
