import { fieldsOf } from '#shared/base/is-record';
import {
  migrateShortcutDefaults,
  SHORTCUT_DEFAULTS_VERSION,
  shortcutsUntouched,
} from '#shared/prefs/accelerator';
import { normalizeAppearance } from '#shared/prefs/appearance';
import { defaultPrefsFor, type InterviewPrefs, listOr, type Prefs } from '#shared/prefs/prefs';
import { normalizeReminderPrefs } from '#shared/schedule/reminder-prefs';

const SENIORITIES = ['student', 'junior', 'mid', 'senior', 'expert'];
const POSITION_TRACKS = ['tech', 'product', 'ops', 'design', 'data', 'other', 'auto'];

type Fields = Readonly<Record<string, unknown>>;

/**
 * The preferences out of whatever a file held. Fields that this version doesn't know stay, so that
 * a newer version finds them again after the user went back for a while.
 */
export function normalizePrefs(raw: unknown, platform: string): Prefs {
  const defaults = defaultPrefsFor(platform);
  if (typeof raw !== 'object' || raw === null) return defaults;
  const stored = fieldsOf(raw);
  const mac = platform !== 'win32';
  const shortcuts = fieldsOf(stored.shortcuts);
  const outdated = generationOf(stored) < SHORTCUT_DEFAULTS_VERSION;
  const screenshot = { ...defaults.screenshot, ...fieldsOf(stored.screenshot) };
  return {
    version: 1,
    shortcutDefaults: SHORTCUT_DEFAULTS_VERSION,
    shortcuts: outdated
      ? migrateShortcutDefaults(shortcuts, mac)
      : { ...defaults.shortcuts, ...textsOf(shortcuts) },
    appearance: normalizeAppearance(stored.appearance, platform),
    interview: normalizeInterview(stored.interview, defaults.interview),
    screenshot: {
      ...screenshot,
      triggerPhrases: listOr(screenshot.triggerPhrases, defaults.screenshot.triggerPhrases),
      excludePhrases: listOr(screenshot.excludePhrases, defaults.screenshot.excludePhrases),
    },
    app: {
      ...defaults.app,
      ...fieldsOf(stored.app),
      ...(outdated && shortcutsUntouched(shortcuts, mac) && { shortcutNoticePending: true }),
    },
    audio: { ...defaults.audio, ...fieldsOf(stored.audio) },
    autoUpdate: { ...defaults.autoUpdate, ...fieldsOf(stored.autoUpdate) },
    reminders: normalizeReminderPrefs(stored.reminders),
  };
}

/** Moving the shortcuts on has to last, or their notice would come back at every start. */
export function needsRewrite(raw: unknown): boolean {
  return fieldsOf(raw).shortcutDefaults !== SHORTCUT_DEFAULTS_VERSION;
}

function normalizeInterview(raw: unknown, defaults: InterviewPrefs): InterviewPrefs {
  const stored = { ...defaults, ...fieldsOf(raw) };
  const userSet = stored.sttLatencyUploadUserSet === true;
  return {
    ...stored,
    // Off counts only when it was the user's own choice.
    sttLatencyUpload: !userSet || stored.sttLatencyUpload === true,
    sttLatencyUploadUserSet: userSet,
    defaultSeniority: oneOf(SENIORITIES, stored.defaultSeniority),
    defaultPositionTrack: oneOf(POSITION_TRACKS, stored.defaultPositionTrack),
  };
}

function generationOf({ shortcutDefaults }: Fields): number {
  return typeof shortcutDefaults === 'number' ? shortcutDefaults : 1;
}

/** A shortcut that is no text would stop the registration of all of them at every start. */
function textsOf(fields: Fields): Record<string, string> {
  return Object.fromEntries(
    Object.entries(fields).filter(
      (field): field is [string, string] => typeof field[1] === 'string',
    ),
  );
}

function oneOf(allowed: readonly string[], value: unknown): string | null {
  return allowed.find((candidate) => candidate === value) ?? null;
}
