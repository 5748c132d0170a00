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
  #onEverySpace = false;
  protected readonly isPanel: boolean;
  #contentProtection = false;
  readonly #skipTaskbar: boolean;

  constructor(options: BrowserWindowConstructorOptions) {
    super();
    this.#opacity = options.opacity ?? 1;
    this.#backgroundColor = options.backgroundColor ?? '#FFFFFF';
    this.#alwaysOnTop = options.alwaysOnTop ? 'floating' : false;
    this.isPanel = options.type === 'panel';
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
    this.#onEverySpace = on && options.visibleOnFullScreen === true;
  }

  /**
   * Whether it shows over another program in full screen. On macOS that has a space of its own, and
   * whatever isn't a panel would get there only if the whole application left the dock.
   */
  #isOverFullScreen(): boolean {
    return process.platform === 'darwin'
      ? this.isPanel && this.#onEverySpace
      : this.isAlwaysOnTop();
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
      overFullScreen: this.#isOverFullScreen(),
      contentProtection: this.#contentProtection,
      skipTaskbar: this.#skipTaskbar,
    };
  }
}
