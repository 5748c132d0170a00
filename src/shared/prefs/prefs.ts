import {
  defaultShortcutAccelerators,
  SHORTCUT_DEFAULTS_VERSION,
  type ShortcutAction,
  type Shortcuts,
} from '#shared/prefs/accelerator';
import {
  type Appearance,
  defaultAppearanceFor,
  normalizeAppearance,
} from '#shared/prefs/appearance';
import {
  DEFAULT_REMINDER_PREFS,
  mergeReminderPrefs,
  normalizeReminderPrefs,
  type ReminderPrefs,
} from '#shared/schedule/reminder-prefs';
import type { UpdatePolicy } from '#shared/updates/update-state';

export interface InterviewPrefs {
  defaultAnswerDepth: string;
  defaultAnswerTone: string;
  sttLatencyUpload: boolean;
  /** The user has chosen `sttLatencyUpload` himself. */
  sttLatencyUploadUserSet: boolean;
  preflightCheck: boolean;
  practiceDefaultTyping: boolean;
  /** Dormant, like `defaultPositionTrack`: only kept as it is stored. */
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
  policy: UpdatePolicy;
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

/** The preferences of somebody who never changed one. */
export function defaultPrefsFor(platform: string): Prefs {
  return {
    version: 1,
    shortcutDefaults: SHORTCUT_DEFAULTS_VERSION,
    shortcuts: defaultShortcutAccelerators(platform !== 'win32'),
    appearance: defaultAppearanceFor(platform),
    interview: {
      defaultAnswerDepth: 'senior',
      defaultAnswerTone: 'professional',
      sttLatencyUpload: true,
      sttLatencyUploadUserSet: false,
      preflightCheck: true,
      practiceDefaultTyping: false,
      defaultSeniority: null,
      defaultPositionTrack: null,
    },
    screenshot: {
      autoCaptureEnabled: false,
      sensitivity: 'normal',
      triggerPhrases: [
        '看屏幕',
        '屏幕上',
        '题目在这',
        '看一下这道题',
        '这道题',
        '我给你看',
        "here's the question",
        'on the screen',
        'look at my screen',
        'this problem',
      ],
      excludePhrases: ['不要看', '别看', "don't look"],
      cooldownMs: 15_000,
      countdownMs: 2000,
      defaultManualMode: 'select',
      showHintOnFirstUse: true,
      hideFloatingDuringCapture: true,
    },
    app: { autoLaunch: false, contentProtection: true, keepInTray: true, mainAlwaysOnTop: false },
    audio: { inputDeviceUid: null, outputDeviceUid: null, inputLabel: null, outputLabel: null },
    autoUpdate: {
      policy: 'auto',
      lastDeferAt: null,
      skippedVersion: null,
      lastSeenVersion: null,
      lastInstalledVersion: null,
    },
    reminders: normalizeReminderPrefs(DEFAULT_REMINDER_PREFS),
  };
}

/**
 * The preferences after a change. The core and every page merge the same way, so that a change
 * which reaches them all leaves them with the same record.
 */
export function mergePrefsPatch<P extends PrefsSections>(
  prefs: P,
  patch: PrefsPatch,
  platform: string,
): P {
  const { appearance, reminders } = patch;
  return {
    ...prefs,
    shortcuts: overlaid(prefs.shortcuts, patch.shortcuts),
    appearance: appearance
      ? normalizeAppearance({ ...prefs.appearance, ...appearance }, platform)
      : prefs.appearance,
    interview: overlaid(prefs.interview, patch.interview),
    screenshot: overlaid(prefs.screenshot, patch.screenshot),
    app: overlaid(prefs.app, patch.app),
    audio: overlaid(prefs.audio, patch.audio),
    autoUpdate: overlaid(prefs.autoUpdate, patch.autoUpdate),
    reminders: reminders ? mergeReminderPrefs(prefs.reminders, reminders) : prefs.reminders,
  };
}

/** A section without a change stays the same object, so that whoever shows it needn't draw anew. */
function overlaid<Section extends object>(
  section: Section,
  change: Partial<Section> | undefined,
): Section {
  return change ? { ...section, ...change } : section;
}

/** A stored list of phrases, unless what was stored is no list. */
export function listOr(value: unknown, otherwise: string[]): string[] {
  return Array.isArray(value) ? value : otherwise;
}
