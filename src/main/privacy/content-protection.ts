import type { BrowserWindow } from 'electron';
import { getFloatingWindow, getMainWindow } from '../bridge/open-windows';
import { getPrefs } from '../prefs/prefs-bridge';

/** Whether screenshots, recordings and shared screens leave our windows out. */
export function contentProtectionEnabled(): boolean {
  return getPrefs().app.contentProtection !== false;
}

export function applyContentProtection(
  window: BrowserWindow,
  enabled = contentProtectionEnabled(),
): void {
  if (window.isDestroyed()) return;
  try {
    // Windows before 11 22H2 leaves out only what has an opacity of its own, be it the full one.
    if (enabled) window.setOpacity(window.getOpacity());
    window.setContentProtection(enabled);
  } catch (error) {
    console.error('[privacy] setContentProtection failed', error);
  }
}

export function applyContentProtectionToAll(enabled: boolean): void {
  for (const window of [getMainWindow(), getFloatingWindow()]) {
    if (window) applyContentProtection(window, enabled);
  }
}
