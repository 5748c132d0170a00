import type { ShortcutAction, Shortcuts } from '#shared/accelerator';

/** Registers the shortcuts that work at any time; gives back those that could not be had. */
export function registerGlobalShortcuts(_shortcuts: Shortcuts): ShortcutAction[] {
  return [];
}

/** After a change in the settings: everything anew. */
export function reregisterShortcuts(shortcuts: Shortcuts): { failed: ShortcutAction[] } {
  return { failed: registerGlobalShortcuts(shortcuts) };
}

export function unregisterGlobalShortcuts(): void {}
