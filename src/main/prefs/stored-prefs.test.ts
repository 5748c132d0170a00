/*
 * Feeds `normalizePrefs` values as a file might hold them and compares the result with the macOS
 * defaults. What happens to shortcuts depends on `shortcutDefaults`: when it is missing, the
 * record counts as generation 1 and is migrated. Tests about other sections therefore set it to 2.
 */
import { expect, test } from 'vitest';
import { defaultPrefsFor } from '#shared/prefs/prefs';
import { normalizePrefs } from './stored-prefs';

const defaults = defaultPrefsFor('darwin');

test.each([null, 'prefs', 7])('%j is no record, so the defaults hold', (value) => {
  expect(normalizePrefs(value, 'darwin')).toEqual(defaults);
});

test('whoever kept the first default shortcuts moves to the new ones and is told', () => {
  const stored = { shortcuts: { toggleFloating: 'CommandOrControl+Shift+H' } };
  const { shortcuts, shortcutDefaults, app } = normalizePrefs(stored, 'darwin');
  expect({ shortcuts, shortcutDefaults, notice: app.shortcutNoticePending }).toEqual({
    shortcuts: defaults.shortcuts,
    shortcutDefaults: 2,
    notice: true,
  });
});

test('a shortcut of his own stays, and then there is nothing to tell', () => {
  // This is generation 1 as well, but one changed shortcut is enough to keep the notice away.
  const prefs = normalizePrefs({ shortcuts: { markQuestion: 'Alt+Q' } }, 'darwin');
  expect(prefs.shortcuts).toEqual({ ...defaults.shortcuts, markQuestion: 'Alt+Q' });
  expect(prefs.app).toEqual(defaults.app);
});

test('today, stored shortcuts count as they are, unless they could not be registered at all', () => {
  const shortcuts = {
    toggleFloating: 'CommandOrControl+Shift+H',
    togglePause: 5,
    later: 'Control+L',
  };
  const prefs = normalizePrefs({ shortcutDefaults: 2, shortcuts }, 'darwin');
  // The number is filtered out before the merge, so `togglePause` gets its default, while the
  // unknown `later` stays.
  expect(prefs.shortcuts).toEqual({
    ...defaults.shortcuts,
    toggleFloating: 'CommandOrControl+Shift+H',
    later: 'Control+L',
  });
});

test.each([
  [{ sttLatencyUpload: false }, { sttLatencyUpload: true }],
  [
    { sttLatencyUpload: false, sttLatencyUploadUserSet: true },
    { sttLatencyUpload: false, sttLatencyUploadUserSet: true },
  ],
  [{ defaultSeniority: 'lead', defaultPositionTrack: 'auto' }, { defaultPositionTrack: 'auto' }],
])('interview settings %j become %j', (stored, changed) => {
  // Off without the user's mark turns on again; `lead` is not an allowed seniority and becomes
  // null, which is the default.
  const { interview } = normalizePrefs({ shortcutDefaults: 2, interview: stored }, 'darwin');
  expect(interview).toEqual({ ...defaults.interview, ...changed });
});

test('fields of a newer version survive in their sections, and sections that are none do not', () => {
  const stored = {
    shortcutDefaults: 2,
    screenshot: { triggerPhrases: 'look', excludePhrases: ['not now'], watermark: true },
    audio: ['usb'],
    theatre: { lights: 'off' },
  };
  // A text in place of a list gives the default list, and an array in place of a section adds
  // nothing. `theatre` goes because the result names its sections one by one.
  expect(normalizePrefs(stored, 'darwin')).toEqual({
    ...defaults,
    screenshot: { ...defaults.screenshot, excludePhrases: ['not now'], watermark: true },
  });
});
