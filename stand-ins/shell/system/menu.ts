import type { MenuItemConstructorOptions } from 'electron';
import { strictEmitter } from '../strict';

export interface MenuEntry {
  label: string;
  type: string;
  enabled: boolean;
}

export class Menu extends strictEmitter('Menu', []) {
  readonly #items: readonly MenuItemConstructorOptions[];

  static buildFromTemplate(template: MenuItemConstructorOptions[]): Menu {
    return new Menu(template);
  }

  /** Nobody sees the application's own menu here. */
  static setApplicationMenu(_menu: Menu | null): void {}

  constructor(items: readonly MenuItemConstructorOptions[]) {
    super();
    this.#items = items;
  }

  /** The menu as a person reads it. */
  describe(): MenuEntry[] {
    return this.#items.map(({ label = '', type = 'normal', enabled = true }) => ({
      label,
      type,
      enabled,
    }));
  }

  /** Picks an entry as a person does: by what it says. */
  pick(label: string): void {
    const item = this.#items.find((candidate) => candidate.label === label);
    if (!item) throw new Error(`The menu has no entry "${label}"`);
    if (item.enabled === false) throw new Error(`The entry "${label}" can't be picked`);
    (item.click as (() => void) | undefined)?.();
  }
}
