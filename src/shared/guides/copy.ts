import {
  defaultShortcutAccelerators,
  formatAcceleratorForDisplay,
  SHORTCUT_ACTIONS,
  type ShortcutAction,
  type Shortcuts,
} from '#shared/prefs/accelerator';

const PLACEHOLDER = /\{([a-zA-Z]+(?::[a-zA-Z]+)?)\}/g;

export interface GuideCopyContext {
  isMac: boolean;
  shortcuts?: Partial<Shortcuts>;
}

/** The user's own combination, or else the platform's. */
function acceleratorInUse(action: ShortcutAction, copy: GuideCopyContext): string {
  return copy.shortcuts?.[action] || defaultShortcutAccelerators(copy.isMac)[action];
}

/** Puts the keys in use where a text says `{shortcut:action}`. */
export function renderGuideText(text: string, copy: GuideCopyContext): string {
  return text.replace(PLACEHOLDER, (whole, name: string) => {
    const action = actionOf(name);
    return action ? formatAcceleratorForDisplay(acceleratorInUse(action, copy), copy.isMac) : whole;
  });
}

// Tests check the texts of the guides with the next three; the application never calls them.

export function placeholdersIn(text: string): string[] {
  return Array.from(text.matchAll(PLACEHOLDER), ([, name = '']) => name);
}

export function isKnownPlaceholder(name: string): boolean {
  return actionOf(name) !== undefined;
}

/** How many characters there are to read. */
export function visibleLength(text: string): number {
  return [...text.replace(/\s/g, '')].length;
}

function actionOf(placeholder: string): ShortcutAction | undefined {
  return SHORTCUT_ACTIONS.find((action) => placeholder === `shortcut:${action}`);
}
