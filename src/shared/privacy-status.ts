export type PrivacyKey =
  'contentProtection' | 'autoCapture' | 'microphone' | 'systemAudio' | 'autoLaunch' | 'alwaysOnTop';

export type PrivacyLevel = 'on' | 'off' | 'attention' | 'unknown';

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
