import { Signal } from '#shared/base/signal';
import { type Clock, within } from '#shared/time/clock';
import { isAppQuitting } from '../activity/quitting';
import { listen } from '../bridge/answer';
import { getMainWindow } from '../bridge/open-windows';
import { tell } from '../bridge/tell';
import { isPageReady } from '../floating/floating-page';
import { systemClock } from '../time/system-clock';

/** A save takes a fraction of it. On a dead line, more patience would save nothing either. */
const LAST_SAVES_MS = 2500;

const finished = new Signal<void>('[quit] listener of the last saves threw:');
let hasUnsavedForm = false;

export function listenForLastSaves(): void {
  listen('quit:finished', () => finished.raise());
  listen('quit:unsaved-form', {
    read: [(isOpen) => isOpen === true],
    act: (isOpen) => {
      hasUnsavedForm = isOpen;
    },
  });
}

/**
 * Whether the main window holds something typed that its page can't save by itself, and that can
 * still be kept: once the application quits, it is lost.
 */
export function holdsUnsavedForm(): boolean {
  return hasUnsavedForm && !isAppQuitting() && isPageReady(getMainWindow());
}

/**
 * Has the main window's page leave its field, end a practice in good order, and wait for its saves.
 * Never fails, and soon goes on without a page that doesn't answer.
 */
export async function finishInMainWindow(clock: Clock = systemClock): Promise<void> {
  const window = getMainWindow();
  if (!isPageReady(window)) return;
  const page = window.webContents;
  const lastSaves = new Promise<void>((resolve) => {
    const stopListening = finished.on(end);
    page.once('render-process-gone', end);
    function end(): void {
      stopListening();
      resolve();
    }
  });
  if (tell(window, 'quit:finish')) await within(clock, LAST_SAVES_MS, lastSaves);
}
