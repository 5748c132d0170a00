import type { DisplayBalloonOptions } from 'electron';
import { bury, ShellEvent, strictEmitter } from '../strict';
import { describeMenu, type Menu, type MenuEntry, pick } from './menu';
import type { NativeImage } from './native-image';

export interface TrayState {
  tooltip: string;
  menu: MenuEntry[];
  balloons: { title: string; content: string }[];
}

const NO_MODIFIERS = { altKey: false, shiftKey: false, ctrlKey: false, metaKey: false };

export class Tray extends strictEmitter('Tray') {
  static #current: Tray | undefined;

  static get current(): Tray {
    if (!Tray.#current) throw new Error('The application has no tray icon');
    return Tray.#current;
  }

  static exists(): boolean {
    return Tray.#current !== undefined;
  }

  readonly #balloons: { title: string; content: string }[] = [];
  #image: NativeImage | string;
  #tooltip = '';
  #menu: Menu | null = null;

  constructor(image: NativeImage | string) {
    super();
    this.#image = image;
    Tray.#current = this;
  }

  setImage(image: NativeImage | string): void {
    this.#image = image;
  }

  setToolTip(text: string): void {
    this.#tooltip = text;
  }

  setContextMenu(menu: Menu | null): void {
    this.#menu = menu;
  }

  displayBalloon({ title, content }: DisplayBalloonOptions): void {
    this.#balloons.push({ title, content });
    setImmediate(() => this.emit('balloon-show'));
  }

  getBounds() {
    return { x: 1800, y: 1044, width: 24, height: 24 };
  }

  destroy(): void {
    if (Tray.#current === this) Tray.#current = undefined;
    bury(this);
  }

  isDestroyed(): boolean {
    return Tray.#current !== this;
  }

  describe(): TrayState {
    if (typeof this.#image !== 'string' && this.#image.isEmpty()) {
      throw new Error('The tray icon has no picture');
    }
    return {
      tooltip: this.#tooltip,
      menu: describeMenu(this.#menu),
      balloons: [...this.#balloons],
    };
  }

  click(): void {
    this.emit('click', ShellEvent.with(NO_MODIFIERS), this.getBounds(), { x: 1812, y: 1056 });
  }

  pick(path: readonly string[]): void {
    pick(this.#menu, path);
  }
}

export const trayControls = {
  readTray: (): TrayState | undefined => (Tray.exists() ? Tray.current.describe() : undefined),
  clickTray: (): void => Tray.current.click(),
  pickFromTray: (...path: string[]): void => Tray.current.pick(path),
  clickBalloon: (): void => void Tray.current.emit('balloon-click'),
};
