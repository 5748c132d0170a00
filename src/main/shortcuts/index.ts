import { globalShortcut } from 'electron';
import type { ShortcutAction, Shortcuts } from '#shared/prefs/accelerator';
import { answer } from '../bridge/answer';
import { tell } from '../bridge/tell';
import { toggleFloatingWindow } from '../floating/floating-window';
import { getFloatingWindow } from '../windows/open-windows';
import { CORE_SHORTCUT_ACTIONS, getShortcutConflict, reportShortcutFailures } from './conflicts';
import { toShellAccelerator } from './shell-accelerator';

const PRESSED: Record<(typeof CORE_SHORTCUT_ACTIONS)[number], () => void> = {
  toggleFloating: toggleFloatingWindow,
  togglePause: () => tell(getFloatingWindow(), 'shortcut:toggle-pause'),
  markQuestion: () => tell(getFloatingWindow(), 'shortcut:mark-question'),
};

/** Shortcuts are registered before any page is there to hear of a conflict, so pages ask. */
export function registerShortcutIPC(): void {
  answer('screenshot:shortcut-conflict', getShortcutConflict);
}

/** Registers the shortcuts that work at any time; gives back those that could not be had. */
export function registerGlobalShortcuts(shortcuts: Shortcuts): ShortcutAction[] {
  const failed = CORE_SHORTCUT_ACTIONS.filter(
    (action) => !tryRegister(shortcuts[action], PRESSED[action]),
  );
  reportShortcutFailures(CORE_SHORTCUT_ACTIONS, failed, shortcuts);
  return failed;
}

/** After a change in the settings: everything anew. */
export function reregisterShortcuts(shortcuts: Shortcuts): { failed: ShortcutAction[] } {
  unregisterGlobalShortcuts();
  return { failed: registerGlobalShortcuts(shortcuts) };
}

export function unregisterGlobalShortcuts(): void {
  globalShortcut.unregisterAll();
}

/** One combination for one action, system-wide; false when it can't be had. */
export function tryRegister(accelerator: string, pressed: () => void): boolean {
  if (accelerator === '') return false;
  try {
    if (globalShortcut.register(toShellAccelerator(accelerator), pressed)) return true;
    console.warn(`[Shortcut] 注册失败（可能被其他应用占用）: ${accelerator}`);
  } catch (error) {
    console.warn(`[Shortcut] 注册异常: ${accelerator}`, error);
  }
  return false;
}
