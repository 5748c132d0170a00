import { t } from '#shared/text/i18n';
import {
  PRIVACY_COPY,
  type PrivacyItem,
  type PrivacyKey,
  type PrivacyLevel,
  type PrivacyStatus,
} from './privacy-status';

/** Which items of the privacy status each view shows, and what can be done with them there. */

export const STRIP_KEYS: readonly PrivacyKey[] = [
  'contentProtection',
  'autoCapture',
  'microphone',
  'systemAudio',
  'alwaysOnTop',
];
export const STARTUP_KEYS: readonly PrivacyKey[] = ['autoLaunch'];
const PREFLIGHT_CRITICAL_KEYS: readonly PrivacyKey[] = [
  'contentProtection',
  'microphone',
  'systemAudio',
];
/** What the start self-check has no row of its own for. */
export const SELF_CHECK_OTHER_KEYS: readonly PrivacyKey[] = [
  'contentProtection',
  'autoCapture',
  'alwaysOnTop',
  'autoLaunch',
];

const ONBOARDING_REMIND_LATER_MAX = 3;

export type PrivacyBarMode = 'full' | 'dots' | 'shield';

export type PrivacyAction =
  | { kind: 'none' | 'pins' }
  | { kind: 'switch'; on: boolean }
  | { kind: 'button'; label: string; primary: boolean }
  | { kind: 'note'; text: string };

export interface PrivacyConfirmation {
  title: string;
  body: string;
  confirmLabel: string;
}

export function privacyItems(status: PrivacyStatus, keys: readonly PrivacyKey[]): PrivacyItem[] {
  return status.items.filter(({ key }) => keys.includes(key));
}

export function privacyIssues(status: PrivacyStatus, keys: readonly PrivacyKey[]): PrivacyItem[] {
  return privacyItems(status, keys).filter(({ level }) => level === 'attention');
}

/** What stands in the way of a session. A practice needs nothing but the microphone. */
export function preflightIssues(status: PrivacyStatus, practice = false): PrivacyItem[] {
  return privacyIssues(status, practice ? ['microphone'] : PREFLIGHT_CRITICAL_KEYS);
}

export function preflightMode(
  status: PrivacyStatus,
  { practice, preflightEnabled }: { practice: boolean; preflightEnabled: boolean },
): 'full' | 'issues-only' | 'skip' {
  if (preflightEnabled && !practice) return 'full';
  return preflightIssues(status, practice).length > 0 ? 'issues-only' : 'skip';
}

export function floatingBarMode(width: number): PrivacyBarMode {
  if (width >= 640) return 'full';
  return width >= 520 ? 'dots' : 'shield';
}

/** The one level that stands for all items. */
export function overallLevel(items: readonly PrivacyItem[]): PrivacyLevel {
  const byUrgency = ['attention', 'unknown', 'on'] as const;
  return byUrgency.find((level) => items.some((item) => item.level === level)) ?? 'off';
}

export function privacyItemHint({ label, stateText }: PrivacyItem): string {
  return `${label} · ${stateText}`;
}

export function privacyItemAriaLabel({ label, stateText }: PrivacyItem): string {
  return t('privacy.status.itemAria', { label, stateText });
}

/** `remindLaterCount` counts the launches that showed the reminder, this one included. */
export function shouldShowOnboardingReminder(
  state: { completed: boolean; disabled: boolean; remindLaterCount: number },
  { interviewActive }: { interviewActive: boolean },
): boolean {
  if (interviewActive || state.completed || state.disabled) return false;
  return state.remindLaterCount >= 1 && state.remindLaterCount <= ONBOARDING_REMIND_LATER_MAX;
}

export function defaultPrivacyAction({ key, level, micMissing }: PrivacyItem): PrivacyAction {
  if (key === 'alwaysOnTop') return { kind: 'pins' };
  if (!isPermission(key)) return { kind: 'switch', on: level === 'on' || level === 'attention' };
  if (micMissing) return { kind: 'none' };
  if (level === 'attention') {
    return { kind: 'button', label: t('privacy.actions.authorize'), primary: true };
  }
  return key === 'microphone' ? switchDevice() : { kind: 'none' };
}

/** The floating window asks for no permission: a system prompt would show in a shared screen. */
export function floatingPrivacyAction(item: PrivacyItem): PrivacyAction {
  if (!isPermission(item.key)) return defaultPrivacyAction(item);
  return item.level === 'attention'
    ? { kind: 'note', text: t('privacy.actions.authorizeInMain') }
    : switchDevice();
}

/** The two changes that show others more than before are asked about first. */
export function privacyConfirmFor(key: PrivacyKey, on: boolean): PrivacyConfirmation | undefined {
  if (key === 'contentProtection' && !on) {
    return {
      title: PRIVACY_COPY.confirmContentProtectionOffTitle,
      body: PRIVACY_COPY.confirmContentProtectionOff,
      confirmLabel: t('privacy.row.confirmOff'),
    };
  }
  if (key !== 'autoCapture' || !on) return undefined;
  return {
    title: t('privacy.actions.autoCaptureTitle'),
    body: t('privacy.actions.autoCaptureContent'),
    confirmLabel: t('privacy.actions.autoCaptureOk'),
  };
}

function isPermission(key: PrivacyKey): boolean {
  return key === 'microphone' || key === 'systemAudio';
}

function switchDevice(): PrivacyAction {
  return { kind: 'button', label: t('privacy.actions.switchDevice'), primary: false };
}
