import { BrowserWindow, type Display, type Rectangle, screen } from 'electron';
import { hardenWindow } from '../windows/harden-window';
import { onDisplayChange } from '../windows/keep-in-reach';
import { APP_PAGE_PREFERENCES, loadAppPage } from '../windows/load-app-page';
import { OVER_FULL_SCREEN, setOverFullScreen } from '../windows/over-full-screen';
import {
  hideFloatingForCapture,
  noteFloatingKeyboard,
  showFloatingAfterCapture,
} from './floating-aside';

/** The window in which the user drags a region. The floating window is away while it is there. */
interface Overlay {
  readonly window: BrowserWindow;
  readonly displayId: number;
}

let overlay: Overlay | undefined;

export const getOverlay = (): Overlay | undefined => overlay;

export const displayAtPointer = (): Display =>
  screen.getDisplayNearestPoint(screen.getCursorScreenPoint());

/** An overlay that is open already only comes forward, on the display where it is. */
export function openOverlayWindow(): void {
  noteFloatingKeyboard();
  if (overlay) bringForward(overlay.window);
  else overlay = createOverlay(displayAtPointer());
  hideFloatingForCapture();
}

/** Ends a selection without a capture. */
export function closeOverlayWindow(): void {
  const window = takeOverlay();
  if (window) dispose(window);
  showFloatingAfterCapture();
}

/**
 * Takes the overlay off the screen for a picture, and leaves the floating window away. Gives the
 * way to close it once the screen has been drawn anew; nothing when none was open.
 */
export function hideOverlayBeforeCapture(): (() => void) | undefined {
  const window = takeOverlay();
  if (!window) return undefined;
  try {
    // Hiding or closing alone would let the system fade it out, into the picture.
    window.setOpacity(0);
    window.hide();
  } catch {
    // It is gone already, which is all that was wanted.
  }
  return () => dispose(window);
}

function takeOverlay(): BrowserWindow | undefined {
  const window = overlay?.window;
  overlay = undefined;
  return window;
}

/** Asks nothing of the page, which may be unable to answer. */
function dispose(window: BrowserWindow): void {
  if (!window.isDestroyed()) window.destroy();
}

function createOverlay({ id, bounds }: Display): Overlay {
  const window = makeWindow(bounds);
  window.setAlwaysOnTop(true, 'screen-saver');
  setOverFullScreen(window, true);
  // A new window is sized by the primary display's scale, and kept below the menu bar.
  window.setBounds(bounds);
  window.webContents.setWindowOpenHandler(() => ({ action: 'deny' }));
  hardenWindow(window);

  const whileOpen = (act: () => void) => (): void => {
    if (overlay?.window === window) act();
  };
  window.once(
    'ready-to-show',
    whileOpen(() => bringForward(window)),
  );
  // A page that doesn't work can't cancel, and would cover the whole display for good.
  const giveUp = whileOpen(closeOverlayWindow);
  window.on('closed', giveUp);
  window.on('unresponsive', giveUp);
  window.webContents.on('did-fail-load', giveUp);
  window.webContents.on('preload-error', giveUp);
  window.webContents.on('render-process-gone', giveUp);
  // Nobody would see it any more, or its region would be cut out of another display.
  onDisplayChange(window, () => {
    if (screen.getAllDisplays().every((display) => display.id !== id)) giveUp();
  });

  loadAppPage(window, '/screenshot-overlay');
  return { window, displayId: id };
}

function bringForward(window: BrowserWindow): void {
  window.show();
  window.focus();
}

function makeWindow(bounds: Rectangle): BrowserWindow {
  return new BrowserWindow({
    ...OVER_FULL_SCREEN,
    ...bounds,
    show: false,
    frame: false,
    transparent: true,
    hasShadow: false,
    roundedCorners: false,
    enableLargerThanScreen: true,
    alwaysOnTop: true,
    skipTaskbar: true,
    resizable: false,
    movable: false,
    focusable: true,
    fullscreenable: false,
    webPreferences: APP_PAGE_PREFERENCES,
  });
}
