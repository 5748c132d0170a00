import type { ShortcutAction } from '#shared/prefs/accelerator';

/** Shortcuts that another program holds, worded for people. Empty when none is left. */
export interface ShortcutConflict {
  message: string;
  actions: ShortcutAction[];
  notify: boolean;
}
