import { fieldsOf, isRecord } from '#shared/base/is-record';
import { normalizeAppearance } from '#shared/prefs/appearance';
import { listOr, type Prefs } from '#shared/prefs/prefs';
import { normalizeReminderPrefs } from '#shared/schedule/reminder-prefs';

/** What pages know of the preferences: all but the core's own bookkeeping. */
export type Preferences = Omit<Prefs, 'shortcutDefaults'>;

/** The copy that lets a page draw in the right theme before the core has answered. */
const KEY = 'quorvel-prefs';
const VERSION = 1;

/** The stored copy laid over the defaults, or the defaults where there is none of this version. */
export function readStoredPreferences(storage: Storage, defaults: Preferences): Preferences {
  const record = parse(storage.getItem(KEY));
  if (!isRecord(record)) return defaults;
  if (record.version !== VERSION) {
    console.warn(`[prefs] unknown persisted version ${record.version}, using defaults`);
    return defaults;
  }
  const stored = fieldsOf(record.state);
  const screenshot = { ...defaults.screenshot, ...fieldsOf(stored.screenshot) };
  return {
    version: 1,
    shortcuts: { ...defaults.shortcuts, ...fieldsOf(stored.shortcuts) },
    // The core, which answers right after, knows what else holds on this platform.
    appearance: normalizeAppearance(stored.appearance),
    interview: { ...defaults.interview, ...fieldsOf(stored.interview) },
    screenshot: {
      ...screenshot,
      triggerPhrases: listOr(screenshot.triggerPhrases, defaults.screenshot.triggerPhrases),
      excludePhrases: listOr(screenshot.excludePhrases, defaults.screenshot.excludePhrases),
    },
    app: { ...defaults.app, ...fieldsOf(stored.app) },
    audio: { ...defaults.audio, ...fieldsOf(stored.audio) },
    autoUpdate: { ...defaults.autoUpdate, ...fieldsOf(stored.autoUpdate) },
    reminders: normalizeReminderPrefs(stored.reminders),
  };
}

/** Writes only the preferences, even if it gets the whole store with its actions. */
export function writeStoredPreferences(storage: Storage, preferences: Preferences): void {
  // Whether the application starts at login is for the operating system to say, each time anew.
  const state = { ...preferences, app: { ...preferences.app, autoLaunch: false } };
  try {
    storage.setItem(KEY, JSON.stringify({ state, version: VERSION }));
  } catch {
    // A full storage costs the next start its copy; the core still has the preferences.
  }
}

function parse(text: string | null): unknown {
  try {
    return JSON.parse(text ?? 'null');
  } catch {
    return null;
  }
}
