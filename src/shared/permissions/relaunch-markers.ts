import {
  type PageStorage,
  readStored,
  readStoredJson,
  removeStored,
  tryToStore,
} from '#shared/base/page-storage';

/** What carries the start of an interview over the restart that macOS wants for a permission. */

const RELAUNCH_RESUME_KEY = 'qv.precheck.resumeAfterRelaunch';
const RELAUNCH_FORM_KEY = 'qv.precheck.formAfterRelaunch';
const SCREEN_SETTINGS_VISITED_KEY = 'qv.precheck.screenSettingsVisited';
const RELAUNCH_MARKER_MAX_AGE_MS = 10 * 60_000;

/** Keeps the form of the interview too, for as long as the marker holds. */
export function markRelaunchResume(storage: PageStorage, nowMs: number, form?: unknown): void {
  if (form !== undefined) tryToStore(storage, RELAUNCH_FORM_KEY, JSON.stringify(form));
  tryToStore(storage, RELAUNCH_RESUME_KEY, String(nowMs));
}

export function markScreenSettingsVisited(storage: PageStorage, nowMs: number): void {
  tryToStore(storage, SCREEN_SETTINGS_VISITED_KEY, String(nowMs));
}

export function clearRelaunchResume(storage: PageStorage): void {
  removeStored(storage, RELAUNCH_RESUME_KEY);
  removeStored(storage, RELAUNCH_FORM_KEY);
}

export function clearRelaunchMarkers(storage: PageStorage): void {
  clearRelaunchResume(storage);
  removeStored(storage, SCREEN_SETTINGS_VISITED_KEY);
}

export function peekRelaunchResume(storage: PageStorage, nowMs: number): boolean {
  return isFresh(readStored(storage, RELAUNCH_RESUME_KEY), nowMs);
}

export function consumeRelaunchResume(storage: PageStorage, nowMs: number): boolean {
  const isDue = peekRelaunchResume(storage, nowMs);
  clearRelaunchResume(storage);
  return isDue;
}

/** What was stored as the form, while the marker holds. */
export function formAfterRelaunch(storage: PageStorage, nowMs: number): unknown {
  return peekRelaunchResume(storage, nowMs)
    ? readStoredJson(storage, RELAUNCH_FORM_KEY)
    : undefined;
}

export function screenSettingsVisitedRecently(storage: PageStorage, nowMs: number): boolean {
  return isFresh(readStored(storage, SCREEN_SETTINGS_VISITED_KEY), nowMs);
}

function isFresh(marker: string | null, nowMs: number): boolean {
  const atMs = Number(marker);
  return atMs > 0 && atMs <= nowMs && nowMs - atMs <= RELAUNCH_MARKER_MAX_AGE_MS;
}
