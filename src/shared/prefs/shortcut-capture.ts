import { isSameAccelerator } from '#shared/prefs/accelerator';
import type { TextKey } from '#shared/text/i18n';

/** From a key that somebody presses to a shortcut that can be stored. */

/** What the system keeps for itself, or what no program should take from the others. */
const RESERVED_ACCELERATORS = {
  mac: ['Q', 'W', 'M', 'H', 'Space', 'Tab'].map((key) => `CommandOrControl+${key}`),
  other: [
    'Alt+F4',
    'Alt+Tab',
    'CommandOrControl+Alt+Delete',
    'CommandOrControl+Shift+Escape',
    'CommandOrControl+Space',
  ],
};

const NAMED_KEYS = new Map([
  [' ', 'Space'],
  ['Space', 'Space'],
  ['ArrowUp', 'Up'],
  ['ArrowDown', 'Down'],
  ['ArrowLeft', 'Left'],
  ['ArrowRight', 'Right'],
  [',', 'Comma'],
  ['.', 'Period'],
  ['/', 'Slash'],
  ['?', 'Slash'],
  [';', 'Semicolon'],
  ['=', 'Plus'],
  ['+', 'Plus'],
  ['-', 'Minus'],
]);

interface KeyPress {
  /** The place on the keyboard, whatever is printed there. */
  readonly code: string;
  readonly key: string;
  readonly ctrlKey: boolean;
  readonly metaKey: boolean;
  readonly altKey: boolean;
  readonly shiftKey: boolean;
}

/** Letters and digits go by their place, so that they have one name under every layout. */
function acceleratorKeyName({ code, key }: KeyPress): string | undefined {
  if (/^(Key[A-Z]|Digit\d)$/.test(code)) return code.slice(-1);
  if (/^([A-Za-z\d[\]'\\`]|F([1-9]|1\d|2[0-4]))$/.test(key)) return key.toUpperCase();
  return NAMED_KEYS.get(key);
}

/** Nothing for a key that can't end a combination, such as a modifier by itself. */
export function acceleratorFromKeyEvent(press: KeyPress, mac: boolean): string | undefined {
  const key = acceleratorKeyName(press);
  if (key === undefined) return undefined;
  return [
    mac && press.ctrlKey && 'Control',
    (mac ? press.metaKey : press.ctrlKey) && 'CommandOrControl',
    press.altKey && 'Alt',
    press.shiftKey && 'Shift',
    key,
  ]
    .filter(Boolean)
    .join('+');
}

/** Why a combination can't be a shortcut; nothing when it can. `others` are those of other actions. */
export function shortcutRefusal(
  accelerator: string | undefined,
  others: readonly string[],
  mac: boolean,
): TextKey | undefined {
  if (!accelerator) return 'settings.shortcuts.pressFirst';
  const system = mac ? 'Mac' : 'Win';
  const modifiers = accelerator.split('+').slice(0, -1);
  if (modifiers.length === 0) return `settings.shortcuts.needModifier${system}`;
  if (modifiers.every((one) => one === 'Shift')) return `settings.shortcuts.shiftOnly${system}`;
  const isSame = (other: string) => isSameAccelerator(accelerator, other, mac);
  if (RESERVED_ACCELERATORS[mac ? 'mac' : 'other'].some(isSame)) {
    return 'settings.shortcuts.reserved';
  }
  return others.some(isSame) ? 'settings.shortcuts.conflict' : undefined;
}
