import { join } from 'node:path';
import { app } from 'electron';
import type { Prefs, PrefsPatch, PrefsWarnings } from '#shared/prefs/prefs';
import { tellAll } from '../bridge/tell';
import { queryOsAutoLaunch } from '../config/login-item';
import { reportException } from '../reports/report-error';
import { systemClock } from '../time/system-clock';
import { PrefsFile } from './prefs-file';
import { PrefsStore } from './prefs-store';

/*
 * The user's preferences, as the whole core reads and changes them. What follows from a change is
 * attached from outside, so that a module which only reads a preference doesn't need every window.
 */

type PrefsEffects = (patch: PrefsPatch, next: Prefs) => PrefsWarnings;

let effects: PrefsEffects = () => ({ failedShortcuts: [] });

export function attachPrefsEffects(attached: PrefsEffects): void {
  effects = attached;
}

let store: PrefsStore | undefined;

function openStore(): PrefsStore {
  const { platform } = process;
  store ??= new PrefsStore({
    file: new PrefsFile(join(app.getPath('userData'), 'prefs.json'), platform),
    platform,
    clock: systemClock,
    osAutoLaunch: queryOsAutoLaunch,
    onReadLate: (prefs) => announce(prefs, prefs),
    onWriteFailed: (error) => reportException('prefs_write_failed', error, { platform }),
  });
  return store;
}

/** The preferences as they are now. Never fails; the record is frozen. */
export function getPrefs(): Prefs {
  return openStore().get();
}

/** Reads the file at a known moment of the start, and not when somebody first asks. */
export function loadPrefsSync(): Prefs {
  return getPrefs();
}

/** Changes some preferences, with everything that follows from them. */
export function applyPrefsPatch(patch: PrefsPatch): { next: Prefs; warnings: PrefsWarnings } {
  const next = openStore().apply(patch);
  return { next, warnings: announce(patch, next) };
}

/** Writes a change that still waits. */
export function flushPrefsToDisk(): void {
  store?.flush();
}

function announce(patch: PrefsPatch, next: Prefs): PrefsWarnings {
  const warnings = effects(patch, next);
  tellAll('prefs:patch', patch);
  return warnings;
}
