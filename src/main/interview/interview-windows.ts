import type { BrowserWindow } from 'electron';
import { Signal } from '#shared/base/signal';
import { within } from '#shared/time/clock';
import { isAppQuitting } from '../activity/quitting';
import { getFloatingWindow, getMainWindow } from '../bridge/open-windows';
import { tell, tellAll } from '../bridge/tell';
import { closeFloatingWindow } from '../floating/floating-close';
import { whenPageLoaded } from '../floating/floating-page';
import { createFloatingWindow } from '../floating/floating-window';
import { tellMainWindowInFront } from '../main-window/main-window';
import { quitsAfterInterview } from '../quit/quit';
import { systemClock } from '../time/system-clock';
import { bringBack, bringForward } from '../windows/window-visibility';
import type { InterviewWindows } from './surroundings';

/** A start that waited for ever would hold the slot against every later one. */
const PAGE_LOAD_LIMIT_MS = 15_000;

/** After that the interview begins all the same. */
const PAGE_LISTENS_LIMIT_MS = 10_000;

const floatingPageListens = new Signal<void>('[Interview] listener threw:');
/** A window can be called up before any interview, and its page asks only once. */
const listening = new WeakSet<BrowserWindow>();

/** The floating page has asked which interview this is, which it does once it listens. */
export function noteFloatingPageListens(): void {
  const window = getFloatingWindow();
  if (window) listening.add(window);
  floatingPageListens.raise();
}

/** A loaded page still fetches its code, and the first words and question would pass it by. */
async function whenPageListens(window: BrowserWindow): Promise<boolean> {
  let stopWaiting = (): void => {};
  const listens = new Promise<void>((resolve) => {
    stopWaiting = floatingPageListens.on(resolve);
    window.once('closed', () => resolve());
  });
  const loaded = await whenPageLoaded(window, systemClock, PAGE_LOAD_LIMIT_MS);
  if (loaded && !listening.has(window)) await within(systemClock, PAGE_LISTENS_LIMIT_MS, listens);
  stopWaiting();
  return loaded && !window.isDestroyed();
}

function watchClose(window: BrowserWindow, onClosed: () => void): void {
  window.once('closed', () => {
    // Quitting has steps of its own for the interview that it cuts short.
    if (!isAppQuitting()) onClosed();
  });
}

/** Whoever quits needs no window in front of the meeting for the last second. */
const isLeaving = (): boolean => isAppQuitting() || quitsAfterInterview();

export const interviewWindows: InterviewWindows = {
  hasFloating: () => getFloatingWindow() !== undefined,
  async openFloating(onClosed) {
    const window = createFloatingWindow();
    if (!window) return false;
    watchClose(window, onClosed);
    return whenPageListens(window);
  },
  raiseFloating() {
    getFloatingWindow()?.show();
    getFloatingWindow()?.focus();
  },
  closeFloating: closeFloatingWindow,
  tellFloating: (name, ...args) => tell(getFloatingWindow(), name, ...args),
  tellAll,
  minimizeMain: () => getMainWindow()?.minimize(),
  restoreMain({ inFront }) {
    const window = getMainWindow();
    if (!window || isLeaving()) return;
    if (inFront) bringForward(window);
    else bringBack(window);
  },
  announceEnd(notice) {
    if (isLeaving()) tell(getMainWindow(), 'interview:ended', notice);
    else tellMainWindowInFront('interview:ended', notice);
  },
};
