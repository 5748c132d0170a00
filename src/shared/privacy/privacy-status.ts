import { type TextKey, t } from '#shared/text/i18n';

export type PrivacyKey =
  'contentProtection' | 'autoCapture' | 'microphone' | 'systemAudio' | 'autoLaunch' | 'alwaysOnTop';

export type PrivacyLevel = 'on' | 'off' | 'attention' | 'unknown';

/** In captures, hidden windows are not there at all, or a black box shows where they are. */
export type ContentProtectionSupport = 'full' | 'black-box' | 'unsupported';

/** The facts, as the core gathers them. */
export interface PrivacyStatusInput {
  platform: string;
  contentProtection: boolean;
  contentProtectionSupport: ContentProtectionSupport;
  autoCapture: boolean;
  /** What the operating system says of the permission. */
  microphone: string;
  systemAudio: string;
  autoLaunch: boolean;
  alwaysOnTop: boolean;
  mainAlwaysOnTop: boolean;
  /** Only when somebody looked. */
  microphoneDevice?: 'present' | 'missing';
}

export interface PrivacyItem {
  key: PrivacyKey;
  label: string;
  level: PrivacyLevel;
  stateText: string;
  description: string;
  /** Only on the microphone: there is none to use. */
  micMissing?: boolean;
  /** Only on `alwaysOnTop`: which windows stay on top. */
  pin?: { floating: boolean; main: boolean };
}

/** What protects the candidate, and what doesn't, at a glance. */
export interface PrivacyStatus {
  items: PrivacyItem[];
  attentionCount: number;
  unknownCount: number;
  checkedAt: number;
}

/** The first Windows on which hidden windows vanish from captures. */
export const WINDOWS_FULL_PROTECTION_BUILD = 19_041;

const PRIVACY_LABELS: Readonly<Record<PrivacyKey, string>> = {
  contentProtection: t('privacy.label.contentProtection'),
  autoCapture: t('privacy.label.autoCapture'),
  microphone: t('privacy.label.microphone'),
  systemAudio: t('privacy.label.systemAudio'),
  autoLaunch: t('privacy.label.autoLaunch'),
  alwaysOnTop: t('privacy.label.alwaysOnTop'),
};

export const PRIVACY_COPY = {
  contentProtection: t('privacy.copy.contentProtection'),
  contentProtectionBlackBox: t('privacy.copy.contentProtectionBlackBox'),
  contentProtectionUnsupported: t('privacy.copy.contentProtectionUnsupported'),
  contentProtectionOff: t('privacy.copy.contentProtectionOff'),
  autoCapture: t('privacy.copy.autoCapture'),
  microphone: t('privacy.copy.microphone'),
  systemAudioMac: t('privacy.copy.systemAudioMac'),
  systemAudioWin: t('privacy.copy.systemAudioWin'),
  autoLaunch: t('privacy.copy.autoLaunch'),
  alwaysOnTop: t('privacy.copy.alwaysOnTop'),
  readOnlyDuringInterview: t('privacy.copy.readOnlyDuringInterview'),
  confirmContentProtectionOffTitle: t('privacy.copy.confirmContentProtectionOffTitle'),
  confirmContentProtectionOff: t('privacy.copy.confirmContentProtectionOff'),
} as const;

/** What an item says about the present moment; its key and label come on top. */
type Finding = Omit<PrivacyItem, 'key' | 'label'>;

export function contentProtectionSupportFor(
  platform: string,
  osRelease: string,
): ContentProtectionSupport {
  if (platform === 'darwin') return 'full';
  if (platform !== 'win32') return 'unsupported';
  const build = Number.parseInt(osRelease.split('.')[2] ?? '', 10);
  return build < WINDOWS_FULL_PROTECTION_BUILD ? 'black-box' : 'full';
}

export function buildPrivacyStatus(input: PrivacyStatusInput, nowMs: number): PrivacyStatus {
  const findings: Record<PrivacyKey, Finding> = {
    contentProtection: contentProtection(input),
    autoCapture: { ...onOrOff(input.autoCapture), description: PRIVACY_COPY.autoCapture },
    microphone: microphone(input),
    systemAudio: {
      ...access(input.systemAudio),
      description:
        input.platform === 'darwin' ? PRIVACY_COPY.systemAudioMac : PRIVACY_COPY.systemAudioWin,
    },
    autoLaunch: { ...onOrOff(input.autoLaunch), description: PRIVACY_COPY.autoLaunch },
    alwaysOnTop: alwaysOnTop(input),
  };
  const items = (Object.keys(findings) as PrivacyKey[]).map((key) => ({
    key,
    label: PRIVACY_LABELS[key],
    ...findings[key],
  }));
  return {
    items,
    attentionCount: items.filter(({ level }) => level === 'attention').length,
    unknownCount: items.filter(({ level }) => level === 'unknown').length,
    checkedAt: nowMs,
  };
}

/** What needs the user, in a few words; nothing when nothing does. */
function stripSummary(
  status: Pick<PrivacyStatus, 'attentionCount' | 'unknownCount'>,
): string | undefined {
  const { attentionCount, unknownCount } = status;
  if (attentionCount > 0) return t('privacy.status.attentionCount', { attentionCount });
  if (unknownCount > 0) return t('privacy.status.unknownCount', { unknownCount });
  return undefined;
}

/** The first line of the tray's menu. */
export function trayStatusLine(status: PrivacyStatus): string {
  const protection = status.items.find(({ key }) => key === 'contentProtection');
  const mic = status.items.find(({ key }) => key === 'microphone');
  const parts: string[] = [];
  if (protection) {
    const state = protection.level === 'on' ? t('privacy.state.onShort') : protection.stateText;
    parts.push(t('privacy.status.trayContentProtection', { state }));
  }
  if (mic) parts.push(t('privacy.status.trayMic', { stateText: mic.stateText }));
  const summary = stripSummary(status);
  return t('privacy.status.trayLine', {
    parts: parts.join(' · '),
    tail: summary ? ` · ${summary}` : '',
  });
}

function contentProtection(input: PrivacyStatusInput): Finding {
  if (!input.contentProtection) {
    return { ...onOrOff(false), description: PRIVACY_COPY.contentProtectionOff };
  }
  switch (input.contentProtectionSupport) {
    case 'full':
      return { ...onOrOff(true), description: PRIVACY_COPY.contentProtection };
    case 'black-box':
      return {
        level: 'attention',
        stateText: t('privacy.state.blackBox'),
        description: PRIVACY_COPY.contentProtectionBlackBox,
      };
    case 'unsupported':
      return {
        level: 'unknown',
        stateText: t('privacy.state.unknown'),
        description: PRIVACY_COPY.contentProtectionUnsupported,
      };
  }
}

function microphone(input: PrivacyStatusInput): Finding {
  const permission = access(input.microphone);
  // Without the permission no device helps, so that is what the user has to hear first.
  if (permission.level === 'attention' || input.microphoneDevice !== 'missing') {
    return { ...permission, description: PRIVACY_COPY.microphone };
  }
  return {
    level: 'attention',
    stateText: t('privacy.state.micMissing'),
    description: t('privacy.copy.microphoneMissing'),
    micMissing: true,
  };
}

function alwaysOnTop(input: PrivacyStatusInput): Finding {
  const pin = { floating: input.alwaysOnTop, main: input.mainAlwaysOnTop };
  const short = (on: boolean) => t(on ? 'privacy.state.onShort' : 'privacy.state.offShort');
  return {
    level: pin.floating || pin.main ? 'on' : 'off',
    stateText: t('privacy.state.pin', { floating: short(pin.floating), main: short(pin.main) }),
    description: PRIVACY_COPY.alwaysOnTop,
    pin,
  };
}

function onOrOff(on: boolean): Pick<Finding, 'level' | 'stateText'> {
  return on
    ? { level: 'on', stateText: t('privacy.state.on') }
    : { level: 'off', stateText: t('privacy.state.off') };
}

/** The permission statuses that the operating systems know; any other can't be told. */
const ACCESS: Readonly<Record<string, readonly [PrivacyLevel, TextKey]>> = {
  granted: ['on', 'privacy.state.available'],
  denied: ['attention', 'privacy.state.denied'],
  restricted: ['attention', 'privacy.state.denied'],
  'not-determined': ['attention', 'privacy.state.notDetermined'],
};

function access(status: string): Pick<Finding, 'level' | 'stateText'> {
  const [level, text] = ACCESS[status] ?? ['unknown', 'privacy.state.unknown'];
  return { level, stateText: t(text) };
}
