/*
 * Keeps one dark-or-light flag for the system and pushes it into the pages: a window gets it when
 * windowEvents reports its creation, and the open ones get it again when the flag flips, before
 * 'updated' goes out.
 */
import { strictEmitter } from '../strict';
import { BrowserWindow, windowEvents } from '../windows/browser-window';

class NativeTheme extends strictEmitter('nativeTheme', ['updated']) {
  #systemIsDark = false;

  constructor() {
    super();
    windowEvents.on('created', (window) => this.#tint(window));
  }

  get shouldUseDarkColors(): boolean {
    return this.#systemIsDark;
  }

  setSystemDark(dark: boolean): void {
    // Setting the same value again touches no window and emits nothing.
    if (dark === this.#systemIsDark) return;
    this.#systemIsDark = dark;
    for (const window of BrowserWindow.getAllWindows()) this.#tint(window);
    this.emit('updated');
  }

  #tint(window: BrowserWindow): void {
    window.webContents.preferColorScheme(this.#systemIsDark ? 'dark' : 'light');
  }
}

export const nativeTheme = new NativeTheme();

export const themeControls = {
  setSystemDark: (dark: boolean): void => nativeTheme.setSystemDark(dark),
};
