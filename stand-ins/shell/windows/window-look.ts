import type { BrowserWindowConstructorOptions } from 'electron';
import { ShellEvent, strictEmitter } from '../strict';

/** What a window looks like beside its page. Only the system draws it, so here it is only known. */
export class WindowLook extends strictEmitter('BrowserWindow') {
  #title: string;
  #opacity: number;
  #backgroundColor: string;
  /** Off, or the name of the level. */
  #alwaysOnTop: false | string;
  #contentProtection = false;
  #skipTaskbar: boolean;
  #ignoresMouse = false;
  readonly #fixed: { frame: boolean; transparent: boolean; resizable: boolean };

  constructor(options: BrowserWindowConstructorOptions) {
    super();
    this.#title = options.title ?? '';
    this.#opacity = options.opacity ?? 1;
    this.#backgroundColor = options.backgroundColor ?? '#FFFFFF';
    this.#alwaysOnTop = options.alwaysOnTop ? 'floating' : false;
    this.#skipTaskbar = options.skipTaskbar ?? false;
    const { frame = true, transparent = false, resizable = true } = options;
    this.#fixed = { frame, transparent, resizable };
  }

  getTitle(): string {
    return this.#title;
  }

  setTitle(title: string): void {
    this.#title = title;
  }

  getOpacity(): number {
    return this.#opacity;
  }

  setOpacity(opacity: number): void {
    this.#opacity = Math.min(Math.max(opacity, 0), 1);
  }

  getBackgroundColor(): string {
    return this.#backgroundColor;
  }

  setBackgroundColor(color: string): void {
    this.#backgroundColor = color;
  }

  isAlwaysOnTop(): boolean {
    return this.#alwaysOnTop !== false;
  }

  setAlwaysOnTop(on: boolean, level = 'floating'): void {
    const changed = on !== this.isAlwaysOnTop();
    this.#alwaysOnTop = on && level;
    if (changed) this.emit('always-on-top-changed', new ShellEvent(), on);
  }

  isContentProtected(): boolean {
    return this.#contentProtection;
  }

  setContentProtection(on: boolean): void {
    this.#contentProtection = on;
  }

  setSkipTaskbar(skip: boolean): void {
    this.#skipTaskbar = skip;
  }

  setIgnoreMouseEvents(ignore: boolean): void {
    this.#ignoresMouse = ignore;
  }

  describeLook() {
    return {
      ...this.#fixed,
      title: this.#title,
      opacity: this.#opacity,
      backgroundColor: this.#backgroundColor,
      alwaysOnTop: this.#alwaysOnTop,
      contentProtection: this.#contentProtection,
      skipTaskbar: this.#skipTaskbar,
      ignoresMouse: this.#ignoresMouse,
    };
  }
}
