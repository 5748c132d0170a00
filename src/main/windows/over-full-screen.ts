import type { BrowserWindow, BrowserWindowConstructorOptions } from 'electron';

/**
 * On macOS a meeting in full screen has a space of its own, in which no window of another program
 * shows, on whatever level, unless it was made as a panel. A panel also takes the keyboard without
 * bringing its application forward, which would lead away from the meeting.
 */
export const OVER_FULL_SCREEN: Pick<BrowserWindowConstructorOptions, 'type'> =
  process.platform === 'darwin' ? { type: 'panel' } : {};

/** For a window made with `OVER_FULL_SCREEN`. */
export function setOverFullScreen(window: BrowserWindow, on: boolean): void {
  window.setVisibleOnAllWorkspaces(on, {
    visibleOnFullScreen: on,
    // Or the whole application would leave the dock.
    skipTransformProcessType: true,
  });
}
