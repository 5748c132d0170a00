/*
 * Answers pages that read or change the preferences, and turns a change that fails into a reply
 * with a reason. The effects are attached before the requests are registered, so that the first
 * patch already finds them in place.
 */
import type { PrefsPatch, PrefsUpdateResult } from '#shared/prefs/prefs';
import { errorMessageOr } from '#shared/text/error-message';
import { answer } from '../bridge/answer';
import { applyPrefsPatch, attachPrefsEffects, getPrefs } from '../prefs/prefs-bridge';
import { readPrefsPatch } from '../prefs/read-patch';
import { runSideEffects } from './side-effects';

/** Lets pages read and change the preferences, with all that follows from a change. */
export function registerPrefsIPC(): void {
  attachPrefsEffects(runSideEffects);
  answer('prefs:read', () => getPrefs());
  answer('prefs:update', {
    read: [(patch) => readPrefsPatch(patch, process.platform)],
    unreadable: { ok: false, error: 'invalid patch' },
    reply: update,
  });
}

function update(patch: PrefsPatch): PrefsUpdateResult {
  try {
    const { next, warnings } = applyPrefsPatch(patch);
    return { ok: true, prefs: next, warnings };
  } catch (error) {
    const message = errorMessageOr(error, '');
    // The || also replaces a message that is empty, which ?? would let through.
    return { ok: false, error: message || 'update failed' };
  }
}
