import { strictEmitter } from '../strict';
import { BrowserWindow, windowEvents } from '../windows/browser-window';

type Source = 'system' | 'light' | 'dark';

class NativeTheme extends strictEmitter('nativeTheme') {
  readonly shouldUseHighContrastColors = false;
  readonly shouldUseInvertedColorScheme = false;
  readonly prefersReducedTransparency = false;
  #systemIsDark = false;
  #source: Source = 'system';

  constructor() {
    super();
    windowEvents.on('created', (window) => this.#tint(window));
  }

  get shouldUseDarkColors(): boolean {
    return this.#source === 'system' ? this.#systemIsDark : this.#source === 'dark';
  }

  get themeSource(): Source {
    return this.#source;
  }

  set themeSource(source: Source) {
    this.#change(() => {
      this.#source = source;
    });
  }

  setSystemDark(dark: boolean): void {
    this.#change(() => {
      this.#systemIsDark = dark;
    });
  }

  #change(change: () => void): void {
    const before = this.shouldUseDarkColors;
    change();
    if (before === this.shouldUseDarkColors) return;
    for (const window of BrowserWindow.getAllWindows()) this.#tint(window);
    this.emit('updated');
  }

  #tint(window: BrowserWindow): void {
    window.webContents.preferColorScheme(this.shouldUseDarkColors ? 'dark' : 'light');
  }
}

export const nativeTheme = new NativeTheme();

export const themeControls = {
  setSystemDark: (dark: boolean): void => nativeTheme.setSystemDark(dark),
};
