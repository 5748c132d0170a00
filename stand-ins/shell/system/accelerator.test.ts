/*
 * Holds the two ways to a shortcut's common form against each other: text that gets registered and
 * keys that get pressed. The last table sends one press both ways, through the settings' recorder
 * and toShellAccelerator into normalizeAccelerator, and straight into acceleratorOf.
 */
import { expect, test } from 'vitest';
import { acceleratorFromKeyEvent } from '#shared/prefs/shortcut-capture';
import { toShellAccelerator } from '../../../src/main/shortcuts/shell-accelerator';
import { acceleratorOf, normalizeAccelerator } from './accelerator';

test.each([
  ['CommandOrControl+Shift+P', 'darwin', 'meta+shift+p'],
  ['Shift+CmdOrCtrl+P', 'win32', 'control+shift+p'],
  ['Alt+Ctrl+F12', 'linux', 'alt+control+f12'],
  ['Control+Plus', 'linux', 'control+plus'],
] as const)('%s on %s is %s', (written, platform, form) => {
  expect(normalizeAccelerator(written, platform)).toBe(form);
});

// The first names no key and the third names two; the others fail because isKey knows neither
// keyh, f25 nor arrowup.
test.each(['Control+Alt', 'Control+KeyH', 'Control+H+J', 'Control+F25', 'Control+ArrowUp'])(
  '%s is refused',
  (written) => {
    expect(() => normalizeAccelerator(written, 'linux')).toThrow(TypeError);
  },
);

test.each([
  ['KeyM', 'M'],
  ['KeyM', 'µ'],
  ['Digit3', '#'],
  ['ArrowUp', 'ArrowUp'],
  ['Space', ' '],
  ['Equal', '+'],
  ['Slash', '?'],
  ['Minus', '-'],
  ['F12', 'F12'],
])(
  'a shortcut that the settings have recorded is heard when %s (%s) is pressed again',
  (code, key) => {
    // With these held, KeyM gives alt+control+shift+m even when the sign is µ, because letters go
    // by their code.
    const held = { ctrlKey: true, altKey: true, shiftKey: true, metaKey: false };
    const recorded = acceleratorFromKeyEvent({ ...held, code, key }, false) ?? '';
    const registered = normalizeAccelerator(toShellAccelerator(recorded), 'linux');
    const press = { control: true, alt: true, shift: true, meta: false, code, key };
    expect(acceleratorOf(press)).toBe(registered);
  },
);
