/*
 * Keeps the current tray icon in a module variable, which the constructor sets and destroy()
 * clears. The controls reach the icon through it, to read its tooltip and menu, click it or pick
 * an entry.
 */
import { needReady } from '../ready';
import { bury, ShellEvent, strictEmitter } from '../strict';
import type { Menu, MenuEntry } from './menu';
import type { NativeImage } from './native-image';

export interface TrayState {
  tooltip: string;
  menu: MenuEntry[];
}

/** The application has one at most. */
let current: Tray | undefined;

export class Tray extends strictEmitter('Tray', ['click']) {
  #tooltip = '';
  #menu: Menu | undefined;

  constructor(image: NativeImage) {
    super();
    needReady('Tray');
    // Thrown before current is set, so a refused icon doesn't take the place of an earlier one.
    if (image.isEmpty()) throw new Error('The tray icon has no picture');
    current = this;
  }

  setToolTip(text: string): void {
    this.#tooltip = text;
  }

  setContextMenu(menu: Menu): void {
    this.#menu = menu;
  }

  destroy(): void {
    current = undefined;
    bury(this);
  }

  describe(): TrayState {
    return { tooltip: this.#tooltip, menu: this.#menu?.describe() ?? [] };
  }

  pick(label: string): void {
    this.#menu?.pick(label);
  }
}

function trayIcon(): Tray {
  if (!current) throw new Error('The application has no tray icon');
  return current;
}

export const trayControls = {
  // Reading without an icon gives undefined, while clicking and picking throw through trayIcon().
  readTray: (): TrayState | undefined => current?.describe(),
  clickTray: (): void => void trayIcon().emit('click', new ShellEvent()),
  pickFromTray: (label: string): void => trayIcon().pick(label),
};
