import { EventEmitter } from 'node:events';
import type { BrowserWindowConstructorOptions, Rectangle } from 'electron';
import { headless, pageTargets } from '../browser';
import { type Session, session as sessions } from '../session';
import { bury, ShellEvent } from '../strict';
import { screen } from '../system/screen';
import { type ScreenShape, ScreenWindow } from './screen-window';
import { WebContents } from './web-contents';
import { WindowLook } from './window-look';

/** Where the window is drawn. A hidden or minimised one keeps the place to which it returns. */
type Shape = ScreenShape;

/** Tells the application and the tests what becomes of the windows. */
export const windowEvents = new EventEmitter();

export class BrowserWindow extends WindowLook {
  static #lastId = 0;
  static readonly #all: BrowserWindow[] = [];
  static #focused: BrowserWindow | null = null;

  static getAllWindows(): BrowserWindow[] {
    return [...BrowserWindow.#all];
  }

  static getFocusedWindow(): BrowserWindow | null {
    return BrowserWindow.#focused;
  }

  static fromId(id: number): BrowserWindow | null {
    return BrowserWindow.#all.find((window) => window.id === id) ?? null;
  }

  static fromWebContents(contents: WebContents): BrowserWindow | null {
    return BrowserWindow.#all.find((window) => window.webContents === contents) ?? null;
  }

  readonly id = ++BrowserWindow.#lastId;
  readonly webContents: WebContents;
  #minimum: [number, number];
  #bounds: Rectangle;
  #onScreen: ScreenWindow | undefined;
  #shape: Shape = 'normal';
  #visible = false;
  #destroyed = false;

  constructor(options: BrowserWindowConstructorOptions = {}) {
    super(options);
    this.#minimum = [options.minWidth ?? 0, options.minHeight ?? 0];
    this.#bounds = this.#atLeastMinimum(initialBounds(options));
    const preferences = options.webPreferences ?? {};
    const session =
      (preferences.session as Session | undefined) ??
      sessions.fromPartition(preferences.partition ?? '');
    this.webContents = new WebContents({
      session,
      preload: preferences.preload,
      subFrames: preferences.nodeIntegrationInSubFrames ?? false,
      javascript: preferences.javascript ?? true,
      openTarget: (contents) =>
        pageTargets().open({
          partition: session.partition,
          prepare: (target, id) => {
            if (!contents.isDestroyed()) contents.adopt(target, id);
          },
          titled: (title) => {
            if (!contents.isDestroyed()) contents.noteTitle(title);
          },
          closed: () => this.#closedByPerson(),
        }),
    });
    if (!headless) {
      this.#onScreen = new ScreenWindow(this.webContents.target, (bounds, shape) =>
        this.#follow(bounds, shape),
      );
    }
    this.#watchPage();
    BrowserWindow.#all.push(this);
    this.#place();
    windowEvents.emit('created', this);
    if (options.show !== false) this.show();
  }

  #watchPage(): void {
    this.webContents.on('page-title-updated', (event: ShellEvent, title: string) => {
      this.emit('page-title-updated', event, title, true);
      if (!event.defaultPrevented) this.setTitle(title);
    });
    this.webContents.once('did-finish-load', () => {
      if (!this.#destroyed) this.emit('ready-to-show');
    });
  }

  loadURL(url: string): Promise<void> {
    return this.webContents.loadURL(url);
  }

  loadFile(...args: Parameters<WebContents['loadFile']>): Promise<void> {
    return this.webContents.loadFile(...args);
  }

  reload(): void {
    this.webContents.reload();
  }

  // Shown, hidden and focused

  show(): void {
    this.showInactive();
    this.focus();
  }

  showInactive(): void {
    if (this.#visible) return;
    this.#visible = true;
    this.#place();
    this.emit('show');
  }

  hide(): void {
    if (!this.#visible) return;
    this.#visible = false;
    this.#place();
    this.blur();
    this.emit('hide');
  }

  isVisible(): boolean {
    return this.#visible && this.#shape !== 'minimized';
  }

  focus(): void {
    if (!this.isVisible() || BrowserWindow.#focused === this) return;
    BrowserWindow.#focused?.blur();
    BrowserWindow.#focused = this;
    this.emit('focus');
    windowEvents.emit('focus', this);
  }

  blur(): void {
    if (BrowserWindow.#focused !== this) return;
    BrowserWindow.#focused = null;
    this.emit('blur');
    windowEvents.emit('blur', this);
  }

  isFocused(): boolean {
    return BrowserWindow.#focused === this;
  }

  moveTop(): void {
    const all = BrowserWindow.#all;
    all.push(...all.splice(all.indexOf(this), 1));
  }

  // Shape and place

  minimize(): void {
    this.#reshape('minimized', 'minimize');
    this.blur();
  }

  restore(): void {
    if (this.#shape === 'minimized') this.#reshape('normal', 'restore');
  }

  isMinimized(): boolean {
    return this.#shape === 'minimized';
  }

  maximize(): void {
    this.#reshape('maximized', 'maximize');
    if (!this.#visible) this.show();
  }

  unmaximize(): void {
    if (this.#shape === 'maximized') this.#reshape('normal', 'unmaximize');
  }

  isMaximized(): boolean {
    return this.#shape === 'maximized';
  }

  setFullScreen(on: boolean): void {
    if (on) this.#reshape('fullscreen', 'enter-full-screen');
    else if (this.#shape === 'fullscreen') this.#reshape('normal', 'leave-full-screen');
  }

  isFullScreen(): boolean {
    return this.#shape === 'fullscreen';
  }

  #reshape(shape: Shape, event: string): void {
    if (this.#shape === shape) return;
    this.#shape = shape;
    this.#place();
    // The operating system reports these once it has drawn them.
    setImmediate(() => {
      if (!this.#destroyed) this.emit(event);
    });
  }

  getBounds(): Rectangle {
    const display = screen.getDisplayMatching(this.#bounds);
    if (this.#shape === 'maximized') return { ...display.workArea };
    if (this.#shape === 'fullscreen') return { ...display.bounds };
    return { ...this.#bounds };
  }

  getNormalBounds(): Rectangle {
    return { ...this.#bounds };
  }

  setBounds(bounds: Partial<Rectangle>): void {
    const before = this.#bounds;
    this.#bounds = this.#atLeastMinimum({ ...before, ...bounds });
    this.#place();
    this.#tellMoves(before);
  }

  #tellMoves(before: Rectangle): void {
    const { x, y, width, height } = this.#bounds;
    if (x !== before.x || y !== before.y) {
      this.emit('move');
      this.emit('moved');
    }
    if (width !== before.width || height !== before.height) {
      this.emit('resize');
      this.emit('resized');
    }
  }

  getContentBounds(): Rectangle {
    return this.getBounds();
  }

  getSize(): number[] {
    const { width, height } = this.getBounds();
    return [width, height];
  }

  setSize(width: number, height: number): void {
    this.setBounds({ width, height });
  }

  getPosition(): number[] {
    const { x, y } = this.getBounds();
    return [x, y];
  }

  setPosition(x: number, y: number): void {
    this.setBounds({ x, y });
  }

  getMinimumSize(): number[] {
    return [...this.#minimum];
  }

  setMinimumSize(width: number, height: number): void {
    this.#minimum = [width, height];
    this.setBounds({});
  }

  center(): void {
    this.setBounds(centred(this.#bounds));
  }

  #atLeastMinimum(bounds: Rectangle): Rectangle {
    const [width, height] = this.#minimum;
    return {
      x: Math.round(bounds.x),
      y: Math.round(bounds.y),
      width: Math.round(Math.max(bounds.width, width)),
      height: Math.round(Math.max(bounds.height, height)),
    };
  }

  #place(): void {
    if (this.#onScreen) {
      this.#onScreen.place(this.#bounds, this.#visible ? this.#shape : 'minimized');
    } else {
      const { width, height } = this.getBounds();
      this.webContents.resize(width, height);
    }
  }

  /** A person moved the window, or brought it back from the task bar. */
  #follow(bounds: Rectangle, shape: Shape): void {
    const before = this.#bounds;
    if (shape === 'normal') this.#bounds = bounds;
    if (shape !== 'minimized' && !this.#visible) {
      this.#visible = true;
      this.emit('show');
    }
    if (this.#visible) this.#shape = shape;
    this.focus();
    this.#tellMoves(before);
  }

  /** The window's own frame closed it, which can't be prevented here. */
  #closedByPerson(): void {
    this.destroy();
    if (this.#onScreen) windowEvents.emit('closed-by-person');
  }

  /** Everything that a person could tell about the window by looking at the screen. */
  describe() {
    return {
      id: this.id,
      url: this.webContents.getURL(),
      bounds: this.getBounds(),
      shape: this.#shape,
      visible: this.isVisible(),
      focused: this.isFocused(),
      ...this.describeLook(),
    };
  }

  // The end

  close(): void {
    if (this.#destroyed) return;
    const event = new ShellEvent();
    this.emit('close', event);
    if (event.defaultPrevented) windowEvents.emit('close-prevented', this);
    else setImmediate(() => this.destroy());
  }

  destroy(): void {
    if (this.#destroyed) return;
    this.blur();
    this.#destroyed = true;
    this.#visible = false;
    BrowserWindow.#all.splice(BrowserWindow.#all.indexOf(this), 1);
    this.#onScreen?.stop();
    this.webContents.destroy();
    bury(this, ['webContents']);
    this.emit('closed');
    windowEvents.emit('closed', this);
  }

  isDestroyed(): boolean {
    return this.#destroyed;
  }
}

export type WindowState = ReturnType<BrowserWindow['describe']>;

function initialBounds({ x, y, width = 800, height = 600 }: BrowserWindowConstructorOptions) {
  const middle = centred({ x: 0, y: 0, width, height });
  return { ...middle, ...(x === undefined || y === undefined ? {} : { x, y }) };
}

function centred({ width, height }: Rectangle): Rectangle {
  const { workArea } = screen.getPrimaryDisplay();
  return {
    x: workArea.x + Math.round((workArea.width - width) / 2),
    y: workArea.y + Math.round((workArea.height - height) / 2),
    width,
    height,
  };
}
