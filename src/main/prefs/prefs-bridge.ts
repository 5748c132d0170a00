import {
  defaultPrefsFor,
  mergePrefsPatch,
  type Prefs,
  type PrefsPatch,
  type PrefsWarnings,
} from '#shared/prefs';

let current = defaultPrefsFor(process.platform);

/** The preferences as they are now, for reading only. */
export function getPrefs(): Prefs {
  return current;
}

/** Reads the file; called once, before anything asks for a preference. */
export function loadPrefsSync(): Prefs {
  return current;
}

/** Changes some preferences, with everything that follows from them. */
export function applyPrefsPatch(patch: PrefsPatch): { next: Prefs; warnings: PrefsWarnings } {
  current = mergePrefsPatch(current, patch, process.platform);
  return { next: current, warnings: { failedShortcuts: [] } };
}

/** Writes a change that still waits. */
export function flushPrefsToDisk(): void {}
