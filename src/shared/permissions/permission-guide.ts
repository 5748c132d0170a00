import type { SelfCheckRow } from '#shared/launch/start-selfcheck';
import type { GuideCardId, JumpTarget, PromptKind } from './guide-cards';
import type { PermissionCheckResult, PermissionGuideStatus } from './permission';

/** Where the user stands in the guide of one self-check. */
export interface GuideFlow {
  /** The settings that they have asked for, and not yet confirmed to open. */
  jump?: JumpTarget | undefined;
  /** A prompt of the system that we know of. */
  prompt?: { kind: PromptKind; phase: 'pending' | 'missed' } | undefined;
  /** They say that the application is missing from the list for screen recording. */
  notListed?: boolean;
  needsRelaunch?: boolean;
  /** They are back from the settings and from a restart. */
  removeReadd?: boolean;
  visited?: readonly JumpTarget[];
}

export interface RowGuide {
  card: GuideCardId;
  /** They have been to the settings, and the switch still reads as off. */
  notDetected: boolean;
}

type Guide = PermissionGuideStatus | undefined;

/** What the setting for screen recording is called in this macOS. */
export function macScreenName(major: number | null) {
  if (major === null || major >= 26) return 'screenAndSystemAudioRecording';
  return major >= 15 ? 'screenAndSystemAudio' : 'screenRecording';
}

export function screenGuideCard(guide: Guide, needsRelaunch = false): GuideCardId | undefined {
  if (guide?.platform !== 'darwin') return undefined;
  const { status } = guide.screen;
  if (!needsRelaunch && status !== 'not-determined' && status !== 'denied') return undefined;
  // macOS gives the permission to one copy: to go on would only give it to the wrong one.
  if (guide.inApplications === false || guide.staleCopy) return 'screen-wrong-copy';
  if (needsRelaunch) return 'screen-relaunch';
  return status === 'denied' ? 'screen-denied' : 'screen-first';
}

function micGuideCard({ platform, microphone }: PermissionGuideStatus): GuideCardId | undefined {
  const { status, windowsGlobal, windowsDesktopApps } = microphone;
  if (platform === 'darwin' && (status === 'not-determined' || status === 'denied'))
    return 'mac-mic';
  const isOff = status === 'denied' || windowsGlobal === false || windowsDesktopApps === false;
  return platform === 'win32' && isOff ? 'win-mic' : undefined;
}

export function promptKindOf({ key }: SelfCheckRow): PromptKind {
  return key === 'meetingAudio' ? 'screen' : 'microphone';
}

/** The card that stands under a row of the self-check, if any does. */
export function resolveRowGuide(
  row: SelfCheckRow,
  guide: Guide,
  flow: GuideFlow = {},
): RowGuide | undefined {
  if (!row.reason || row.key === 'login') return undefined;
  const kind = promptKindOf(row);
  const target = kind === 'microphone' && guide?.platform === 'win32' ? 'win-mic' : kind;
  const plain = (card: GuideCardId): RowGuide => ({ card, notDetected: false });

  if (flow.jump === target) return plain('pre-jump');
  if (!guide) return undefined;
  if (flow.prompt?.kind === kind && guide.platform === 'darwin') {
    return plain(flow.prompt.phase === 'pending' ? 'prompt-pending' : 'prompt-missed');
  }

  const card = permissionCard(row, guide, flow);
  if (card === 'screen-relaunch' || card === 'screen-wrong-copy') return plain(card);
  if (card) return { card, notDetected: flow.visited?.includes(target) ?? false };

  if (row.reason === 'audio-not-heard') {
    const { muted, volumeLow } = guide.windowsOutput ?? {};
    return plain(muted || volumeLow ? 'win-volume' : 'output-device');
  }
  const isDeviceFault = row.reason === 'mic-failed' || row.reason === 'mic-not-found';
  return isDeviceFault ? plain('mic-busy') : undefined;
}

/** macOS shows its prompt only until it has been answered. */
export function canRetryPrompt(guide: Guide, kind: PromptKind): boolean {
  return guide?.[kind].status === 'not-determined';
}

/** The lesser status that two plain checks give, for when the core has no better one. */
export function guideStatusFromChecks(
  platform: string,
  screenCheck: PermissionCheckResult | undefined,
  microphoneCheck: PermissionCheckResult | undefined,
  osVersion: string,
): Guide {
  const isMac = platform === 'darwin';
  const screen = isMac ? (screenCheck?.status ?? 'unknown') : 'granted';
  const microphone = microphoneCheck?.status ?? 'unknown';
  if (screen === 'unknown' && microphone === 'unknown') return undefined;
  const major = Number.parseInt(osVersion, 10);
  return {
    platform,
    macOSMajor: isMac && major >= 10 ? major : null,
    // macOS also says "denied" of an application that has never asked.
    screen: { status: screen === 'denied' ? 'not-determined' : screen },
    microphone: { status: microphone, inUse: null, hasDevice: null },
    inApplications: null,
    staleCopy: null,
    fromChecks: true,
  };
}

function permissionCard(
  { key, reason }: SelfCheckRow,
  guide: PermissionGuideStatus,
  { notListed, needsRelaunch, removeReadd }: GuideFlow,
): GuideCardId | undefined {
  if (key === 'meetingAudio') {
    const card = screenGuideCard(guide, needsRelaunch);
    if (card !== 'screen-first' && card !== 'screen-denied') return card;
    if (notListed) return 'screen-not-listed';
    // A new run reads a refusal as "never asked".
    return removeReadd ? 'screen-denied' : card;
  }
  const isRefused = reason === 'mic-mac-permission' || reason === 'mic-win-privacy';
  return isRefused ? micGuideCard(guide) : undefined;
}
