import {
  type BrowserWindow,
  dialog,
  type MessageBoxOptions,
  type SaveDialogOptions,
} from 'electron';
import { onSignOut } from '../activity/sign-out-signal';
import { getFloatingWindow, getMainWindow } from '../bridge/open-windows';
import { isOnScreen } from './window-visibility';

/**
 * Asks the user in a box of the system's, and gives the number of the button. The box belongs to the
 * main window whenever that is on screen: on macOS, one without a window stops the whole core until
 * it is answered.
 */
export async function askInBox(options: MessageBoxOptions): Promise<number> {
  const owner = getMainWindow();
  const { response } =
    owner && isOnScreen(owner)
      ? await dialog.showMessageBox(owner, options)
      : await dialog.showMessageBox(options);
  return response;
}

/** Runs a system dialog with the floating window lowered, so that it can't cover the dialog. */
export async function withFloatingBelowDialog<T>(show: () => Promise<T>): Promise<T> {
  const floating = getFloatingWindow();
  if (!floating?.isAlwaysOnTop()) return show();
  floating.setAlwaysOnTop(false);
  try {
    return await show();
  } finally {
    if (!floating.isDestroyed()) floating.setAlwaysOnTop(true, 'screen-saver');
  }
}

/**
 * Gives nothing when the user would rather not save. The dialog can't be closed from here, so it may
 * outlive a sign-out. Whoever chooses a place after that hears that nothing was saved.
 */
export async function askWhereToSave(
  window: BrowserWindow,
  options: SaveDialogOptions,
): Promise<string | undefined> {
  let isSignedOut = false;
  const stopListening = onSignOut(() => {
    isSignedOut = true;
  });
  const { filePath } = await withFloatingBelowDialog(() =>
    dialog.showSaveDialog(window, options),
  ).finally(stopListening);
  if (filePath && isSignedOut) throw new Error('SIGNED_OUT');
  return filePath || undefined;
}
