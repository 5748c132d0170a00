/*
 * Pins down how shortcut texts are normalised, compared, migrated and shown. The `mac` flag is
 * passed in, so both platforms are checked wherever the tests run.
 */
import { expect, test } from 'vitest';
import {
  defaultShortcutAccelerators,
  formatAcceleratorForDisplay,
  isSameAccelerator,
  migrateShortcutDefaults,
  normalizeAccelerator,
  shortcutsUntouched,
} from './accelerator';

// Modifiers are matched by exact spelling, so `ctrl` is treated as an ordinary key and left alone.
// Keys that are no modifiers keep the order in which they were written.
test.each([
  ['Shift+Control+P', 'Control+Shift+P', 'Control+Shift+P'],
  ['CommandOrControl+Shift+H', 'Command+Shift+H', 'Control+Shift+H'],
  ['CommandOrControl+Control+F4', 'Control+Command+F4', 'Control+F4'],
  ['Alt + Alt + K', 'Alt+K', 'Alt+K'],
  ['A+Control+B', 'Control+A+B', 'Control+A+B'],
  ['ctrl+K', 'ctrl+K', 'ctrl+K'],
  ['', '', ''],
  [undefined, '', ''],
])('%s is one combination however it is written: %s, on Windows %s', (written, mac, windows) => {
  expect(normalizeAccelerator(written, true)).toBe(mac);
  expect(normalizeAccelerator(written, false)).toBe(windows);
});

test('the portable modifier is the same key as the one that the platform means', () => {
  expect(isSameAccelerator('CommandOrControl+P', 'Command+P', true)).toBe(true);
  expect(isSameAccelerator('CommandOrControl+P', 'Command+P', false)).toBe(false);
});

test('who never chose a shortcut moves to the new defaults, in whatever order the old ones lie', () => {
  // Three ways to count as never chosen: an old default in another order, an empty text and a
  // value that is no string.
  const old = { toggleFloating: 'Shift+CommandOrControl+H', markQuestion: '', togglePause: 7 };
  expect(shortcutsUntouched(old, true)).toBe(true);
  expect(migrateShortcutDefaults(old, true)).toEqual(defaultShortcutAccelerators(true));
  expect(migrateShortcutDefaults(undefined, false)).toEqual(defaultShortcutAccelerators(false));
});

test('a chosen shortcut stays while the others move', () => {
  // Off a Mac, `Control+Shift+P` equals the old default `CommandOrControl+Shift+P`, so it moves
  // although it is spelled differently. `Alt+Q` matches no old default and stays.
  const stored = { markQuestion: 'Alt+Q', togglePause: 'Control+Shift+P' };
  expect(shortcutsUntouched(stored, false)).toBe(false);
  expect(migrateShortcutDefaults(stored, false)).toEqual({
    ...defaultShortcutAccelerators(false),
    markQuestion: 'Alt+Q',
  });
});

// Without a Mac both control names print as `Ctrl`, and the repeated one is dropped.
test.each([
  ['Control+Alt+CommandOrControl+P', '⌃⌥⌘P', 'Ctrl+Alt+P'],
  ['Control+Alt+Shift+P', '⌃⌥⇧P', 'Ctrl+Alt+Shift+P'],
  ['', '', ''],
])('%s reads %s on a Mac and %s elsewhere', (accelerator, mac, elsewhere) => {
  expect(formatAcceleratorForDisplay(accelerator, true)).toBe(mac);
  expect(formatAcceleratorForDisplay(accelerator, false)).toBe(elsewhere);
});
