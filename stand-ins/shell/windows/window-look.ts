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
  /** What Windows calls a window with an opacity of its own, or with a background to see through. */
  #isLayered: boolean;
  #isInCaptures = true;
  readonly #skipTaskbar: boolean;

  constructor(options: BrowserWindowConstructorOptions) {
    super();
    this.#opacity = options.opacity ?? 1;
    this.#backgroundColor = options.backgroundColor ?? '#FFFFFF';
    this.#alwaysOnTop = options.alwaysOnTop ? 'floating' : false;
    this.isPanel = options.type === 'panel';
    this.#isLayered = options.opacity !== undefined || options.transparent === true;
    this.#skipTaskbar = options.skipTaskbar ?? false;
  }

  getOpacity(): number {
    return this.#opacity;
  }

  setOpacity(opacity: number): void {
    this.#opacity = Math.min(Math.max(opacity, 0), 1);
    this.#isLayered = true;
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

  /** Older releases of Windows leave only layered windows out, and say nothing of the others. */
  setContentProtection(on: boolean): void {
    this.#contentProtection = on;
    this.#isInCaptures = !on || (process.platform === 'win32' && !this.#isLayered);
  }

  /** Whether screenshots, recordings and shared screens show it. */
  isInCaptures(): boolean {
    return this.#isInCaptures;
  }

  describeLook() {
    return {
      opacity: this.#opacity,
      backgroundColor: this.#backgroundColor,
      alwaysOnTop: this.#alwaysOnTop,
      overFullScreen: this.#isOverFullScreen(),
      inCaptures: this.#isInCaptures,
      skipTaskbar: this.#skipTaskbar,
    };
  }
}
