import type { MenuItemConstructorOptions } from 'electron';
import { refuseOthers, strictEmitter } from '../strict';

export interface MenuEntry {
  label: string;
  type: string;
  role?: string;
  accelerator?: string;
  enabled: boolean;
  checked: boolean;
  submenu?: MenuEntry[];
}

/** What the system does for a role when somebody picks it. Filled in by who owns the action. */
export const roleActions = new Map<string, () => void>();

export class MenuItem {
  readonly submenu: Menu | undefined;
  readonly type: string;
  readonly role: string | undefined;
  readonly accelerator: string | undefined;
  readonly id: string | undefined;
  readonly click: () => void;
  label: string;
  enabled: boolean;
  visible: boolean;
  checked: boolean;

  constructor(options: MenuItemConstructorOptions) {
    const { submenu, role } = options;
    this.submenu = Array.isArray(submenu)
      ? Menu.buildFromTemplate(submenu)
      : (submenu as Menu | undefined);
    this.type = options.type ?? (submenu ? 'submenu' : 'normal');
    this.role = role;
    this.accelerator = options.accelerator as string | undefined;
    this.id = options.id;
    this.label = options.label ?? role ?? '';
    this.enabled = options.enabled ?? true;
    this.visible = options.visible ?? true;
    this.checked = options.checked ?? false;
    this.click = () => {
      if (this.type === 'checkbox') this.checked = !this.checked;
      const act = options.click as ((item: MenuItem) => void) | undefined;
      if (act) act(this);
      else if (role) roleActions.get(role.toLowerCase())?.();
    };
  }
}
Object.setPrototypeOf(MenuItem.prototype, refuseOthers('MenuItem', Object.prototype));

export class Menu extends strictEmitter('Menu') {
  static #application: Menu | null = null;

  static buildFromTemplate(template: (MenuItemConstructorOptions | MenuItem)[]): Menu {
    const menu = new Menu();
    for (const entry of template) {
      menu.append(entry instanceof MenuItem ? entry : new MenuItem(entry));
    }
    return menu;
  }

  static setApplicationMenu(menu: Menu | null): void {
    Menu.#application = menu;
  }

  static getApplicationMenu(): Menu | null {
    return Menu.#application;
  }

  readonly items: MenuItem[] = [];

  append(item: MenuItem): void {
    this.items.push(item);
  }

  getMenuItemById(id: string): MenuItem | null {
    return this.items.find((item) => item.id === id) ?? null;
  }
}

/** The menu as a person reads it. */
export function describeMenu(menu: Menu | null): MenuEntry[] {
  return (menu?.items ?? [])
    .filter(({ visible }) => visible)
    .map(({ label, type, role, accelerator, enabled, checked, submenu }) => ({
      label,
      type,
      enabled,
      checked,
      ...(role ? { role } : {}),
      ...(accelerator ? { accelerator } : {}),
      ...(submenu ? { submenu: describeMenu(submenu) } : {}),
    }));
}

/** Picks an entry as a person does: by what it says, menu by menu. */
export function pick(menu: Menu | null, path: readonly string[]): void {
  const [label, ...rest] = path;
  const item = menu?.items.find((candidate) => candidate.visible && candidate.label === label);
  if (!item) throw new Error(`The menu has no entry "${label}"`);
  if (!item.enabled) throw new Error(`The entry "${label}" can't be picked`);
  if (rest.length > 0) pick(item.submenu ?? null, rest);
  else item.click();
}

export const menuControls = {
  readApplicationMenu: (): MenuEntry[] => describeMenu(Menu.getApplicationMenu()),
  pickFromApplicationMenu: (...path: string[]): void => pick(Menu.getApplicationMenu(), path),
};
