import type { ShortcutConflict } from '#shared/shortcut-conflict';

/** What to tell the user about shortcuts that another program holds; none when all work. */
export function getShortcutConflict(): ShortcutConflict | undefined {
  return undefined;
}
