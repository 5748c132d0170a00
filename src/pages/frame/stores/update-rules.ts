import type { AutoUpdatePrefs } from '#shared/prefs/prefs';

/** An update put off comes back a day later. */
const DEFER_MS = 24 * 60 * 60 * 1000;

export function isVersionSkipped(prefs: AutoUpdatePrefs, version: string): boolean {
  return prefs.skippedVersion === version;
}

export function isUpdateDeferred(prefs: AutoUpdatePrefs, version: string, nowMs: number): boolean {
  if (!prefs.lastDeferAt || prefs.lastSeenVersion !== version) return false;
  const sinceMs = nowMs - Date.parse(prefs.lastDeferAt);
  return sinceMs >= 0 && sinceMs < DEFER_MS;
}

/** Whether the dialog of an update may open without being asked for. */
export function shouldAutoOpenUpdate(
  facts: { isOccupied: boolean; hiddenVersion: string | null; prefs: AutoUpdatePrefs },
  version: string,
  nowMs: number,
): boolean {
  return (
    !facts.isOccupied &&
    facts.hiddenVersion !== version &&
    !isVersionSkipped(facts.prefs, version) &&
    !isUpdateDeferred(facts.prefs, version, nowMs)
  );
}
