import type { ShortcutAction, Shortcuts } from '#shared/accelerator';
import type { Appearance } from '#shared/appearance';
import type { ReminderPrefs } from '#shared/job-schedule/reminder-prefs';

export interface InterviewPrefs {
  defaultAnswerDepth: string;
  defaultAnswerTone: string;
  sttLatencyUpload: boolean;
  /** The user has chosen `sttLatencyUpload` himself. */
  sttLatencyUploadUserSet: boolean;
  preflightCheck: boolean;
  practiceDefaultTyping: boolean;
  defaultSeniority: string | null;
  defaultPositionTrack: string | null;
}

export interface ScreenshotPrefs {
  autoCaptureEnabled: boolean;
  sensitivity: 'strict' | 'normal' | 'aggressive';
  triggerPhrases: string[];
  excludePhrases: string[];
  cooldownMs: number;
  countdownMs: number;
  defaultManualMode: 'select' | 'fullscreen';
  showHintOnFirstUse: boolean;
  hideFloatingDuringCapture: boolean;
}

export interface AppPrefs {
  autoLaunch: boolean;
  contentProtection: boolean;
  keepInTray: boolean;
  mainAlwaysOnTop: boolean;
  /** The notice about changed default shortcuts is still to be shown. */
  shortcutNoticePending?: boolean;
}

/** The devices that the user chose; null means the system's default. */
export interface AudioPrefs {
  inputDeviceUid: string | null;
  outputDeviceUid: string | null;
  inputLabel: string | null;
  outputLabel: string | null;
}

export interface AutoUpdatePrefs {
  policy: 'auto' | 'check-only' | 'off';
  lastDeferAt: string | null;
  skippedVersion: string | null;
  lastSeenVersion: string | null;
  lastInstalledVersion: string | null;
}

/** The sections of `prefs.json` that a change may touch. */
export interface PrefsSections {
  shortcuts: Shortcuts;
  appearance: Appearance;
  interview: InterviewPrefs;
  screenshot: ScreenshotPrefs;
  app: AppPrefs;
  audio: AudioPrefs;
  autoUpdate: AutoUpdatePrefs;
  reminders: ReminderPrefs;
}

/** The whole of `prefs.json`. */
export interface Prefs extends PrefsSections {
  version: 1;
  /** The generation of default shortcuts that the stored ones belong to. */
  shortcutDefaults: number;
}

/** A change: any of the sections, each with only the fields that change. */
export type PrefsPatch = { [Section in keyof PrefsSections]?: Partial<PrefsSections[Section]> };

export interface PrefsWarnings {
  failedShortcuts: ShortcutAction[];
}

export type PrefsUpdateResult =
  { ok: true; prefs: Prefs; warnings: PrefsWarnings } | { ok: false; error: string };
