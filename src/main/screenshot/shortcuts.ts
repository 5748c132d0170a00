import type { ShortcutAction, Shortcuts } from '#shared/prefs/accelerator';
import { getPrefs } from '../prefs/prefs-bridge';
import { reportShortcutFailures, SCREENSHOT_SHORTCUT_ACTIONS } from '../shortcuts/conflicts';
import { tryRegister, tryUnregister } from '../shortcuts/index';
import { currentCaptureContext } from './capture-context';
import { closeOverlayWindow } from './overlay-window';
import { startFullscreenCapture, startSelection } from './screenshots';

const SHORTCUTS = {
  screenshotSelect: { name: 'select', act: startSelection },
  screenshotFullscreen: { name: 'fullscreen', act: startFullscreenCapture },
};

/** The combinations that we hold. */
const held = new Set<string>();

/** Registers both shortcuts anew and reports those that others hold, which it also gives back. */
export function registerScreenshotShortcuts(
  shortcuts: Shortcuts = getPrefs().shortcuts,
): ShortcutAction[] {
  release();
  const failed: ShortcutAction[] = [];
  for (const action of SCREENSHOT_SHORTCUT_ACTIONS) {
    const accelerator = shortcuts[action];
    if (accelerator === '') continue;
    const { name, act } = SHORTCUTS[action];
    // The second of two quick presses acts a moment later, when the interview may be over.
    const pressed = (): void => {
      if (currentCaptureContext()) act();
    };
    const logLines = {
      refused: `[Screenshot] ${name} 快捷键注册失败:`,
      threw: `[Screenshot] ${name} 快捷键异常:`,
    };
    if (tryRegister(accelerator, pressed, logLines)) held.add(accelerator);
    else failed.push(action);
  }
  reportShortcutFailures(SCREENSHOT_SHORTCUT_ACTIONS, failed, shortcuts);
  // A change in the settings only wants to learn of conflicts, unless it comes during an interview.
  if (!currentCaptureContext()) release();
  return failed;
}

export function unregisterScreenshotShortcuts(): void {
  release();
  closeOverlayWindow();
}

function release(): void {
  for (const accelerator of held) tryUnregister(accelerator);
  held.clear();
}
