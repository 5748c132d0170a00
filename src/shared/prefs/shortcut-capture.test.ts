import { expect, test } from 'vitest';
import { acceleratorFromKeyEvent, shortcutRefusal } from '#shared/prefs/shortcut-capture';

const press = (held: string, code: string, key: string) => ({
  code,
  key,
  ctrlKey: held.includes('ctrl'),
  metaKey: held.includes('meta'),
  altKey: held.includes('alt'),
  shiftKey: held.includes('shift'),
});

test.each([
  ['win', 'ctrl shift meta', 'KeyK', 'л', 'CommandOrControl+Shift+K'],
  ['mac', 'shift alt meta ctrl', 'Digit3', '‹', 'Control+CommandOrControl+Alt+Shift+3'],
  ['win', 'alt', 'Semicolon', 'm', 'Alt+M'],
  ['win', 'alt', 'Numpad7', '7', 'Alt+7'],
  ['win', '', 'F24', 'F24', 'F24'],
  ['win', 'alt shift', 'Equal', '+', 'Alt+Shift+Plus'],
  ['win', 'alt', 'Backslash', '\\', 'Alt+\\'],
  ['mac', 'meta', 'ArrowLeft', 'ArrowLeft', 'CommandOrControl+Left'],
  ['win', 'alt', 'F25', 'F25', undefined],
  ['win', 'ctrl', 'Escape', 'Escape', undefined],
  ['win', 'ctrl', 'ControlLeft', 'Control', undefined],
])('on %s, [%s] with %s (%s) is %s', (system, held, code, key, accelerator) => {
  expect(acceleratorFromKeyEvent(press(held, code, key), system === 'mac')).toBe(accelerator);
});

test.each([
  ['win', undefined, 'pressFirst'],
  ['mac', 'F13', 'needModifierMac'],
  ['win', 'Shift+A', 'shiftOnlyWin'],
  ['win', 'Alt+Shift+A', undefined],
  ['mac', 'CommandOrControl+Q', 'reserved'],
  ['win', 'CommandOrControl+Q', undefined],
  ['mac', 'Control+CommandOrControl+Q', undefined],
  ['win', 'Alt+F4', 'reserved'],
  ['win', 'CommandOrControl+Alt+M', 'conflict'],
  ['mac', 'CommandOrControl+Alt+M', undefined],
])('on %s, beside Alt+Control+M, %s is refused for: %s', (system, accelerator, reason) => {
  expect(shortcutRefusal(accelerator, ['', 'Alt+Control+M'], system === 'mac')).toBe(
    reason && `settings.shortcuts.${reason}`,
  );
});
