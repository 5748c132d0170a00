import { getFloatingWindow } from '../bridge/open-windows';
import { getPrefs } from '../prefs/prefs-bridge';

/** A window that the user has hidden stays hidden: only one that we hid is owed its return. */
let floatingHiddenByCapture = false;

/** Takes the floating window out of the picture, if the user wants that. Says whether it did. */
export function hideFloatingForCapture(): boolean {
  try {
    const window = getFloatingWindow();
    if (!getPrefs().screenshot.hideFloatingDuringCapture || !window?.isVisible()) return false;
    window.hide();
    floatingHiddenByCapture = true;
    return true;
  } catch (error) {
    console.warn('[Screenshot] hideFloatingForCapture failed (non-fatal):', error);
    return false;
  }
}

export function showFloatingAfterCapture(): void {
  if (!floatingHiddenByCapture) return;
  floatingHiddenByCapture = false;
  try {
    const window = getFloatingWindow();
    // The keyboard stays with the program in which the user works.
    if (window && !window.isVisible()) window.showInactive();
  } catch (error) {
    console.warn('[Screenshot] showFloatingAfterCapture failed (non-fatal):', error);
  }
}
