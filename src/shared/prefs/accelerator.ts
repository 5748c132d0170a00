/** The global shortcuts: their actions, in the order in which people meet them. */
export const SHORTCUT_ACTIONS = [
  'toggleFloating',
  'togglePause',
  'markQuestion',
  'screenshotSelect',
  'screenshotFullscreen',
] as const;

export type ShortcutAction = (typeof SHORTCUT_ACTIONS)[number];

/** One key combination per action, in the desktop shell's own syntax. */
export type Shortcuts = Record<ShortcutAction, string>;

/**
 * The generation of the default shortcuts. The first one took combinations that browsers and
 * meeting programs use themselves, so whoever never chose his own moves on to the second.
 */
export const SHORTCUT_DEFAULTS_VERSION = 2;

const MODIFIERS = ['Control', 'Command', 'Alt', 'Shift'];

/** The signs that macOS prints on its keys and in its menus. */
const MAC_SIGNS = new Map([
  ['CommandOrControl', '⌘'],
  ['Shift', '⇧'],
  ['Alt', '⌥'],
  ['Control', '⌃'],
]);

const KEY_NAMES = new Map([
  ['CommandOrControl', 'Ctrl'],
  ['Control', 'Ctrl'],
]);

export function defaultShortcutAccelerators(mac: boolean): Shortcuts {
  return {
    toggleFloating: 'Control+Alt+H',
    togglePause: mac ? 'Control+Alt+CommandOrControl+P' : 'Control+Alt+Shift+P',
    markQuestion: 'Control+Alt+M',
    screenshotSelect: 'Control+Alt+S',
    screenshotFullscreen: 'Control+Alt+F',
  };
}

function legacyShortcutAccelerators(mac: boolean): Shortcuts {
  return {
    toggleFloating: 'CommandOrControl+Shift+H',
    togglePause: 'CommandOrControl+Shift+P',
    markQuestion: 'CommandOrControl+Shift+M',
    screenshotSelect: mac ? 'CommandOrControl+Shift+S' : 'Control+Alt+S',
    screenshotFullscreen: mac ? 'CommandOrControl+Shift+F' : 'Control+Alt+F',
  };
}

/** One text for every way of writing a combination: modifiers first, in a fixed order. */
export function normalizeAccelerator(accelerator: string | undefined, mac: boolean): string {
  const parts = (accelerator ?? '')
    .split('+')
    .map((part) => part.trim())
    .filter((part) => part !== '')
    .map((part) => (part === 'CommandOrControl' ? (mac ? 'Command' : 'Control') : part));
  const modifiers = MODIFIERS.filter((modifier) => parts.includes(modifier));
  const keys = parts.filter((part) => !MODIFIERS.includes(part));
  return [...modifiers, ...keys].join('+');
}

export function isSameAccelerator(
  a: string | undefined,
  b: string | undefined,
  mac: boolean,
): boolean {
  return normalizeAccelerator(a, mac) === normalizeAccelerator(b, mac);
}

/** Whether the user never chose a combination of his own while the first defaults held. */
export function shortcutsUntouched(
  stored: Readonly<Record<string, unknown>> | undefined,
  mac: boolean,
): boolean {
  return SHORTCUT_ACTIONS.every((action) => chosen(stored, action, mac) === undefined);
}

/** Moves stored shortcuts from the first defaults to today's; what the user chose stays. */
export function migrateShortcutDefaults(
  stored: Readonly<Record<string, unknown>> | undefined,
  mac: boolean,
): Shortcuts {
  const shortcuts = defaultShortcutAccelerators(mac);
  for (const action of SHORTCUT_ACTIONS) {
    shortcuts[action] = chosen(stored, action, mac) ?? shortcuts[action];
  }
  return shortcuts;
}

function chosen(
  stored: Readonly<Record<string, unknown>> | undefined,
  action: ShortcutAction,
  mac: boolean,
): string | undefined {
  const accelerator = stored?.[action];
  if (typeof accelerator !== 'string' || accelerator === '') return undefined;
  const untouched = isSameAccelerator(accelerator, legacyShortcutAccelerators(mac)[action], mac);
  return untouched ? undefined : accelerator;
}

/** The keys of a combination, as they are printed on the keyboard. */
export function acceleratorKeyNames(accelerator: string | undefined, mac: boolean): string[] {
  const names = mac ? MAC_SIGNS : KEY_NAMES;
  // Off a Mac, `Control` and `CommandOrControl` are one key.
  return [...new Set((accelerator ?? '').split('+').map((part) => names.get(part) ?? part))];
}

/** A combination as people read it on their keyboard. */
export function formatAcceleratorForDisplay(accelerator: string | undefined, mac: boolean): string {
  return acceleratorKeyNames(accelerator, mac).join(mac ? '' : '+');
}
