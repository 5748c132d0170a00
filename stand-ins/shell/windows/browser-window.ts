import { EventEmitter } from 'node:events';
import type { BrowserWindowConstructorOptions, Rectangle, WebPreferences } from 'electron';
import { headless, pageTargets } from '../browser';
import { takeUpPageStorage } from '../page-storage';
import { needReady } from '../ready';
import { fromPartition } from '../session';
import { bury, ShellEvent } from '../strict';
import { screen } from '../system/screen';
import { type ScreenShape, ScreenWindow } from './screen-window';
import { WebContents } from './web-contents';
import { WindowLook } from './window-look';

/** A desktop puts one above each window, whatever the core wants. Most are lower. */
const TITLE_BAR_HEIGHT = 40;

/** Tells the application and the tests what becomes of the windows. */
export const windowEvents = new EventEmitter();

export class BrowserWindow extends WindowLook {
  static #lastId = 0;
  static readonly #all: BrowserWindow[] = [];
  static #focused: BrowserWindow | null = null;
  static #isBehindOthers = false;

  static getAllWindows(): BrowserWindow[] {
    return [...BrowserWindow.#all];
  }

  static getFocusedWindow(): BrowserWindow | null {
    return BrowserWindow.#focused;
  }

  /** The person goes to another program, whose windows then stand in front of ours. */
  static leaveForOthers(): void {
    BrowserWindow.#focused?.blur();
    BrowserWindow.#isBehindOthers = true;
  }

  static fromId(id: number): BrowserWindow | null {
    return BrowserWindow.#all.find((window) => window.id === id) ?? null;
  }

  static fromWebContents(contents: WebContents): BrowserWindow | null {
    return BrowserWindow.#all.find((window) => window.webContents === contents) ?? null;
  }

  readonly id = ++BrowserWindow.#lastId;
  readonly webContents: WebContents;
  readonly #minimum: [number, number];
  /** Where it is drawn in its normal shape, and returns to from any other. */
  #bounds: Rectangle;
  #onScreen: ScreenWindow | undefined;
  #shape: ScreenShape = 'normal';
  #minimizedFrom: ScreenShape = 'normal';
  #visible = false;
  #destroyed = false;

  constructor(options: BrowserWindowConstructorOptions = {}) {
    super(options);
    needReady('BrowserWindow');
    const preferences = options.webPreferences ?? {};
    refuseCoreRights(preferences);
    this.#minimum = [options.minWidth ?? 0, options.minHeight ?? 0];
    this.#bounds = this.#atLeastMinimum(initialBounds(options));
    const session = fromPartition(preferences.partition ?? '');
    this.webContents = new WebContents({
      session,
      preload: preferences.preload,
      javascript: preferences.javascript ?? true,
      seeThrough: headless && options.transparent === true,
      openTarget: async (contents) => {
        await takeUpPageStorage();
        return pageTargets().open({
          partition: session.partition,
          prepare: (target, id) => {
            if (!contents.isDestroyed()) contents.adopt(target, id);
          },
          closed: () => this.#closedByPerson(),
        });
      },
    });
    if (!headless) {
      this.#onScreen = new ScreenWindow(this.webContents.target, (bounds, shape) =>
        this.#follow(bounds, shape),
      );
    }
    this.webContents.once('did-finish-load', () => {
      if (!this.#destroyed) this.emit('ready-to-show');
    });
    BrowserWindow.#all.push(this);
    this.#place();
    windowEvents.emit('created', this);
    if (options.show !== false) this.show();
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
    this.#takeFocus();
  }

  showInactive(): void {
    if (this.#visible) return;
    this.#visible = true;
    this.#place();
    // A desktop gives it the keyboard all the same.
    this.#onScreen?.focus();
    this.emit('show');
  }

  /** Its windows don't cover each other. */
  moveTop(): void {}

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

  /** On macOS, only showing a window brings its application in front of another one. */
  focus(): void {
    const staysBehind = process.platform === 'darwin' && BrowserWindow.#isBehindOthers;
    if (!staysBehind || this.isPanel) this.#takeFocus();
  }

  #takeFocus(): void {
    // Also where it had the focus last: nobody tells when a person goes to another window.
    if (this.isVisible()) this.#onScreen?.focus();
    this.#noteFocus();
  }

  #noteFocus(): void {
    if (!this.isVisible() || BrowserWindow.#focused === this) return;
    // A panel gets the keyboard, and the other program stays in front.
    if (!this.isPanel) BrowserWindow.#isBehindOthers = false;
    BrowserWindow.#focused?.blur();
    BrowserWindow.#focused = this;
    this.emit('focus');
    this.#tellPage('focus');
  }

  isFocused(): boolean {
    return BrowserWindow.#focused === this;
  }

  blur(): void {
    if (BrowserWindow.#focused !== this) return;
    BrowserWindow.#focused = null;
    this.#tellPage('blur');
  }

  /** Without a display, the browser takes each of its pages for focused, and tells them of no change. */
  #tellPage(event: 'focus' | 'blur'): void {
    if (this.#onScreen) return;
    this.webContents.executeJavaScript(`dispatchEvent(new Event('${event}'))`).catch(() => {});
  }

  // Shape and place

  minimize(): void {
    if (this.#shape === 'minimized') return;
    this.#minimizedFrom = this.#shape;
    this.#reshape('minimized');
    this.blur();
  }

  restore(): void {
    if (this.#shape === 'minimized') this.#reshape(this.#minimizedFrom);
  }

  isMinimized(): boolean {
    return this.#shape === 'minimized';
  }

  maximize(): void {
    this.#reshape('maximized');
    this.showInactive();
  }

  unmaximize(): void {
    if (this.#shape === 'maximized') this.#reshape('normal');
  }

  isMaximized(): boolean {
    return this.#shape === 'maximized';
  }

  setFullScreen(on: boolean): void {
    if (on === this.isFullScreen()) return;
    this.#reshape(on ? 'fullscreen' : 'normal');
    // The system plays a scene first.
    if (!on) setImmediate(() => this.#destroyed || this.emit('leave-full-screen'));
  }

  isFullScreen(): boolean {
    return this.#shape === 'fullscreen';
  }

  #reshape(shape: ScreenShape): void {
    this.#takeShape(shape);
    this.#place();
  }

  #takeShape(shape: ScreenShape): void {
    const wasMinimized = this.isMinimized();
    this.#shape = shape;
    if (wasMinimized !== this.isMinimized()) this.emit(wasMinimized ? 'restore' : 'minimize');
  }

  getBounds(): Rectangle {
    const display = screen.getDisplayMatching(this.#bounds);
    if (this.#shape === 'maximized') return { ...display.workArea };
    if (this.#shape === 'fullscreen') return { ...display.bounds };
    return { ...this.#bounds };
  }

  getPosition(): number[] {
    const { x, y } = this.getBounds();
    return [x, y];
  }

  setBounds(bounds: Partial<Rectangle>): void {
    this.#bounds = this.#atLeastMinimum({ ...this.#bounds, ...bounds });
    this.#place();
  }

  /** A person's hand. Only after it does the shell tell of a new place or size. */
  dragTo(bounds: Partial<Rectangle>): void {
    const before = this.#bounds;
    this.setBounds(bounds);
    this.#tellMoves(before);
  }

  #tellMoves(before: Rectangle): void {
    const { x, y, width, height } = this.#bounds;
    if (x !== before.x || y !== before.y) this.emit('moved');
    if (width !== before.width || height !== before.height) this.emit('resized');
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
  #follow(bounds: Rectangle, shape: ScreenShape): void {
    const before = this.#bounds;
    if (shape === 'normal') this.#bounds = bounds;
    const comesBack = !this.#visible && shape !== 'minimized';
    if (comesBack) this.#visible = true;
    if (this.#visible) this.#takeShape(shape);
    if (comesBack) this.emit('show');
    this.#noteFocus();
    this.#tellMoves(before);
  }

  /** The window's own frame closed it, which can't be prevented here. */
  #closedByPerson(): void {
    if (this.#destroyed) return;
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
    bury(this, ['id', 'webContents']);
    this.emit('closed');
    windowEvents.emit('closed', this);
  }

  isDestroyed(): boolean {
    return this.#destroyed;
  }
}

export type WindowState = ReturnType<BrowserWindow['describe']>;

/** A page shows what comes from outside, so it never gets what the core may do. */
function refuseCoreRights({ nodeIntegration, contextIsolation, sandbox }: WebPreferences): void {
  if (nodeIntegration || contextIsolation === false || sandbox === false) {
    throw new Error(
      'The stand-in shell gives no page the rights of the core: nodeIntegration stays off, contextIsolation and sandbox stay on.',
    );
  }
}

/** In the middle of the display and within it, unless the core names a place. */
function initialBounds(options: BrowserWindowConstructorOptions): Rectangle {
  const { x, y, width = 800, height = 600 } = options;
  if (x !== undefined && y !== undefined) return { x, y, width, height };
  const { workArea } = screen.getPrimaryDisplay();
  const top = headless ? 0 : TITLE_BAR_HEIGHT;
  const size = {
    width: Math.min(width, workArea.width),
    height: Math.min(height, workArea.height - top),
  };
  return {
    x: workArea.x + Math.round((workArea.width - size.width) / 2),
    y: workArea.y + Math.round((workArea.height + top - size.height) / 2),
    ...size,
  };
}
