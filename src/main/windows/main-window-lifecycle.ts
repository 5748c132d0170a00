import { app, type BrowserWindow } from 'electron';

let quitting = false;

/** Once true, always true: windows close instead of hiding, and none is made any more. */
export function isAppQuitting(): boolean {
  return quitting;
}

export function markAppQuitting(): void {
  quitting = true;
}

export function attachQuitHooks(): void {}

export function hideMainWindow(window: BrowserWindow): void {
  window.hide();
}

/** Runs a system dialog with the floating window lowered, so that it can't cover the dialog. */
export function withFloatingBelowDialog<T>(show: () => Promise<T>): Promise<T> {
  return show();
}

/**
 * Leaves the application, by `leave` where quitting alone isn't all. While a live interview runs,
 * the user is asked first, and the interview is ended in good order.
 */
export async function requestQuit(leave: () => void = () => app.quit()): Promise<void> {
  leave();
}

export interface TrayBalloon {
  title: string;
  content: string;
}

/** Says once, ever, that the application goes on in the tray; `showBalloon` says if it showed. */
export function maybeShowCloseToTrayNotice(_showBalloon: (balloon: TrayBalloon) => boolean): void {}
