import type { TextKey } from '#shared/locales/index';
import {
  formatAcceleratorForDisplay,
  type ShortcutAction,
  type Shortcuts,
} from '#shared/prefs/accelerator';
import type { ShortcutConflict } from '#shared/prefs/shortcut-conflict';
import { t } from '#shared/text/i18n';
import { tellAll } from '../bridge/tell';

/** Shortcuts are registered in two groups, and each group reports for itself. */
export const CORE_SHORTCUT_ACTIONS = ['toggleFloating', 'togglePause', 'markQuestion'] as const;
export const SCREENSHOT_SHORTCUT_ACTIONS = ['screenshotSelect', 'screenshotFullscreen'] as const;

/** What pressing the shortcut would have done, to fit into a sentence. */
const ACTION_TEXTS: Record<ShortcutAction, TextKey> = {
  toggleFloating: 'system.shortcutConflict.action.toggleFloating',
  togglePause: 'system.shortcutConflict.action.togglePause',
  markQuestion: 'system.shortcutConflict.action.markQuestion',
  screenshotSelect: 'system.shortcutConflict.action.screenshot',
  screenshotFullscreen: 'system.shortcutConflict.action.screenshot',
};

/** Every action that can't be reached by keyboard, with the combination that it wanted. */
type TakenShortcuts = ReadonlyMap<ShortcutAction, string>;

let taken: TakenShortcuts = new Map();

/** What to tell the user about shortcuts that another program holds; none when all work. */
export function getShortcutConflict(): ShortcutConflict | undefined {
  if (taken.size === 0) return undefined;
  return { message: conflictMessage(taken), actions: [...taken.keys()], notify: true };
}

/**
 * Takes in how the registration of one group went. Windows hear of it when something failed, so
 * that the user learns it, and silently when a conflict is gone.
 */
export function reportShortcutFailures(
  scope: readonly ShortcutAction[],
  failed: readonly ShortcutAction[],
  accelerators: Shortcuts,
): ShortcutConflict | undefined {
  const before = taken;
  // A shortcut that the user has left empty doesn't work either, but nobody holds it.
  const now = scope.filter((action) => failed.includes(action) && accelerators[action] !== '');
  taken = new Map([
    ...[...before].filter(([action]) => !scope.includes(action)),
    ...now.map((action) => [action, accelerators[action]] as const),
  ]);

  const conflict = getShortcutConflict();
  const notify = now.length > 0;
  if (notify || !isSame(before, taken)) {
    tellAll('shortcut:conflict', { message: '', actions: [], ...conflict, notify });
  }
  return conflict;
}

export function conflictMessage(shortcuts: TakenShortcuts, platform = process.platform): string {
  const [first] = shortcuts;
  if (!first) return '';
  if (shortcuts.size > 1) {
    return t('system.shortcutConflict.multiple', { count: shortcuts.size });
  }
  const [action, accelerator] = first;
  return t('system.shortcutConflict.single', {
    shortcut: formatAcceleratorForDisplay(accelerator, platform === 'darwin'),
    action: t(ACTION_TEXTS[action]),
  });
}

function isSame(a: TakenShortcuts, b: TakenShortcuts): boolean {
  return JSON.stringify([...a]) === JSON.stringify([...b]);
}
