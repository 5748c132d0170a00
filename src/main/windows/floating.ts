import type { BrowserWindow } from 'electron';
import type { Appearance } from '#shared/appearance';

/** None once the application is quitting: then no window is made any more. */
export function createFloatingWindow(): BrowserWindow | undefined {
  return undefined;
}

export function showFloatingWindow(): void {}

export function hideFloatingWindow(): void {}

export function toggleFloatingWindow(): void {}

/** Closes without asking whether the interview should end. */
export function closeFloatingWindow(): void {}

/** Applies opacity and staying on top to the open window; nothing without one. */
export function applyFloatingAppearance(_appearance: Appearance): void {}

export function getFloatingTransparencyMode(): 'window' | 'background' {
  return process.platform === 'darwin' ? 'background' : 'window';
}

export function registerFloatingIPC(): void {}
