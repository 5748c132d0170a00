import { globalShortcut } from 'electron';
import * as v from 'valibot';
import type { ShortcutAction, Shortcuts } from '#shared/prefs/accelerator';
import { answer, listen } from '../bridge/answer';
import { getFloatingWindow } from '../bridge/open-windows';
import { tell } from '../bridge/tell';
import { toggleFloatingWindow } from '../floating/floating-window';
import { steadyClock } from '../time/system-clock';
import { CORE_SHORTCUT_ACTIONS, getShortcutConflict, reportShortcutFailures } from './conflicts';
import { oncePerPress } from './once-per-press';
import { toShellAccelerator } from './shell-accelerator';
import { setListeningForShortcut, whileAwake } from './suspension';

type CoreAction = (typeof CORE_SHORTCUT_ACTIONS)[number];

const PRESSED: Record<CoreAction, () => void> = {
  toggleFloating: toggleFloatingWindow,
  togglePause: () => tell(getFloatingWindow(), 'shortcut:toggle-pause'),
  markQuestion: () => tell(getFloatingWindow(), 'shortcut:mark-question'),
};

const LOG_LINES = {
  refused: '[Shortcut] 注册失败（可能被其他应用占用）:',
  threw: '[Shortcut] 注册异常:',
};

/** The shortcuts that come and go with an interview have an owner of their own. */
interface InterviewShortcuts {
  /** Gives back those that could not be had. */
  register(shortcuts: Shortcuts): ShortcutAction[];
  unregister(): void;
}

let interviewShortcuts: InterviewShortcuts | undefined;

export function attachInterviewShortcuts(attached: InterviewShortcuts): void {
  interviewShortcuts = attached;
}

/** Shortcuts are registered before any page is there to hear of a conflict, so pages ask. */
export function registerShortcutIPC(): void {
  answer('screenshot:shortcut-conflict', getShortcutConflict);
  listen('shortcut:listening', {
    read: [v.boolean()],
    act: (isListening, { sender }) => setListeningForShortcut(sender, isListening),
  });
}

/** Registers the shortcuts that work at any time; gives back those that could not be had. */
export function registerGlobalShortcuts(shortcuts: Shortcuts): ShortcutAction[] {
  const failed = registerEach(CORE_SHORTCUT_ACTIONS, shortcuts);
  reportShortcutFailures(CORE_SHORTCUT_ACTIONS, failed, shortcuts);
  return failed;
}

/** Takes those that other programs have let go since. As long as all are held, that is no news. */
export function registerMissingShortcuts(shortcuts: Shortcuts): void {
  const taken = getShortcutConflict()?.actions ?? [];
  const missing = CORE_SHORTCUT_ACTIONS.filter((action) => taken.includes(action));
  const failed = registerEach(missing, shortcuts);
  if (failed.length === missing.length) return;
  reportShortcutFailures(CORE_SHORTCUT_ACTIONS, failed, shortcuts);
}

function registerEach(actions: readonly CoreAction[], shortcuts: Shortcuts): CoreAction[] {
  return actions.filter((action) => !tryRegister(shortcuts[action], PRESSED[action]));
}

/** After a change in the settings: everything anew. */
export function reregisterShortcuts(shortcuts: Shortcuts): { failed: ShortcutAction[] } {
  unregisterGlobalShortcuts();
  const failed = registerGlobalShortcuts(shortcuts);
  return { failed: [...failed, ...(interviewShortcuts?.register(shortcuts) ?? [])] };
}

export function unregisterGlobalShortcuts(): void {
  whileAwake(() => globalShortcut.unregisterAll());
  // Their owner must forget them, or it would later release what is another action's by then.
  interviewShortcuts?.unregister();
}

/** One combination for one action, system-wide; false when it can't be had. */
export function tryRegister(accelerator: string, pressed: () => void, log = LOG_LINES): boolean {
  if (accelerator === '') return false;
  try {
    const keys = toShellAccelerator(accelerator);
    // A Mac tells of a press once, however long it is.
    const act = process.platform === 'darwin' ? pressed : oncePerPress(pressed, steadyClock);
    if (whileAwake(() => globalShortcut.register(keys, act))) return true;
    console.warn(`${log.refused} ${accelerator}`);
  } catch (error) {
    console.warn(`${log.threw} ${accelerator}`, error);
  }
  return false;
}

export function tryUnregister(accelerator: string): void {
  try {
    whileAwake(() => globalShortcut.unregister(toShellAccelerator(accelerator)));
  } catch {
    // The system takes it back when we end.
  }
}
