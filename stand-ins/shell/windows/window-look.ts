import type { BrowserWindowConstructorOptions, VisibleOnAllWorkspacesOptions } from 'electron';
import { strictEmitter } from '../strict';

const EVENTS = [
  'ready-to-show',
  'focus',
  'show',
  'hide',
  'minimize',
  'restore',
  'moved',
  'resized',
  'leave-full-screen',
  'unresponsive',
  'session-end',
  'close',
  'closed',
];

/** What a window looks like beside its page. Only the system draws it, so here it is only known. */
export class WindowLook extends strictEmitter('BrowserWindow', EVENTS) {
  #opacity: number;
  #backgroundColor: string;
  /** Off, or the name of the level. */
  #alwaysOnTop: false | string;
  #overFullScreen = false;
  #contentProtection = false;
  readonly #skipTaskbar: boolean;

  constructor(options: BrowserWindowConstructorOptions) {
    super();
    this.#opacity = options.opacity ?? 1;
    this.#backgroundColor = options.backgroundColor ?? '#FFFFFF';
    this.#alwaysOnTop = options.alwaysOnTop ? 'floating' : false;
    this.#skipTaskbar = options.skipTaskbar ?? false;
  }

  getOpacity(): number {
    return this.#opacity;
  }

  setOpacity(opacity: number): void {
    this.#opacity = Math.min(Math.max(opacity, 0), 1);
  }

  setBackgroundColor(color: string): void {
    this.#backgroundColor = color;
  }

  isAlwaysOnTop(): boolean {
    return this.#alwaysOnTop !== false;
  }

  setAlwaysOnTop(on: boolean, level = 'floating'): void {
    this.#alwaysOnTop = on && level;
  }

  setVisibleOnAllWorkspaces(on: boolean, options: VisibleOnAllWorkspacesOptions = {}): void {
    this.#overFullScreen = on && options.visibleOnFullScreen === true;
  }

  isContentProtected(): boolean {
    return this.#contentProtection;
  }

  setContentProtection(on: boolean): void {
    this.#contentProtection = on;
  }

  describeLook() {
    return {
      opacity: this.#opacity,
      backgroundColor: this.#backgroundColor,
      alwaysOnTop: this.#alwaysOnTop,
      overFullScreen: this.#overFullScreen,
      contentProtection: this.#contentProtection,
      skipTaskbar: this.#skipTaskbar,
    };
  }
}
