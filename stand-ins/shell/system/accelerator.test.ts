import { expect, test } from 'vitest';
import { normalizeAccelerator } from './accelerator';

test.each([
  ['CommandOrControl+Shift+P', 'darwin', 'meta+shift+p'],
  ['Shift+CmdOrCtrl+P', 'win32', 'control+shift+p'],
  ['Alt+Ctrl+F12', 'linux', 'alt+control+f12'],
  ['Control+Plus', 'linux', 'control+plus'],
] as const)('%s on %s is %s', (written, platform, form) => {
  expect(normalizeAccelerator(written, platform)).toBe(form);
});

test.each(['Control+Alt', 'Control+KeyH', 'Control+H+J', 'Control+F25', 'Control+ArrowUp'])(
  '%s is refused',
  (written) => {
    expect(() => normalizeAccelerator(written, 'linux')).toThrow(TypeError);
  },
);
