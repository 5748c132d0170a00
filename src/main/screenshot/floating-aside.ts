import { getFloatingWindow } from '../bridge/open-windows';
import { getPrefs } from '../prefs/prefs-bridge';
import { showInFront } from '../windows/window-visibility';

/** A window that the user has hidden stays hidden: only one that we hid is owed its return. */
let floatingHiddenByCapture = false;

/** Somebody was typing in it, and we have taken the keyboard away. */
let floatingHadKeyboard = false;

/** To be called before anything that takes the keyboard away. */
export function noteFloatingKeyboard(): void {
  floatingHadKeyboard ||= getFloatingWindow()?.isFocused() ?? false;
}

/** For a capture that was begun in the window itself: only that press had brought the keyboard there. */
export function forgetFloatingKeyboard(): void {
  floatingHadKeyboard = false;
}

/** Takes the floating window out of the picture, if the user wants that. Says whether it did. */
export function hideFloatingForCapture(): boolean {
  try {
    const window = getFloatingWindow();
    if (!getPrefs().screenshot.hideFloatingDuringCapture || !window?.isVisible()) return false;
    noteFloatingKeyboard();
    window.hide();
    floatingHiddenByCapture = true;
    return true;
  } catch (error) {
    console.warn('[Screenshot] hideFloatingForCapture failed (non-fatal):', error);
    return false;
  }
}

export function showFloatingAfterCapture(): void {
  const [wasHidden, hadKeyboard] = [floatingHiddenByCapture, floatingHadKeyboard];
  floatingHiddenByCapture = false;
  floatingHadKeyboard = false;
  try {
    const window = getFloatingWindow();
    if (!window) return;
    // The keyboard stays with the program in which the user works, which may be ours.
    if (wasHidden && !window.isVisible()) showInFront(window);
    if (hadKeyboard) window.focus();
  } catch (error) {
    console.warn('[Screenshot] showFloatingAfterCapture failed (non-fatal):', error);
  }
}
