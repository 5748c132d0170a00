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
