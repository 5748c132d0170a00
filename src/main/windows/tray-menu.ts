import type { MenuItemConstructorOptions } from 'electron';
import { t } from '#shared/i18n';

export interface TrayFacts {
  /** One line about what protects the user, when it can be told. */
  privacyLine: string | undefined;
  interviewActive: boolean;
  update: { version: string; installsHere: boolean } | undefined;
}

export interface TrayActions {
  showMain(): void;
  toggleFloating(): void;
  openPrivacy(): void;
  openUpdate(): void;
  quit(): void;
}

const SEPARATOR: MenuItemConstructorOptions = { type: 'separator' };

/** The whole menu for what is the case now; it is replaced, never edited. */
export function trayMenu(facts: TrayFacts, actions: TrayActions): MenuItemConstructorOptions[] {
  const { privacyLine, interviewActive, update } = facts;
  const menu: MenuItemConstructorOptions[] = [];
  if (privacyLine) menu.push({ label: privacyLine, enabled: false }, SEPARATOR);
  menu.push({ label: t('system.tray.showMain'), click: actions.showMain });
  if (interviewActive) {
    menu.push({ label: t('system.tray.toggleFloating'), click: actions.toggleFloating });
  }
  menu.push({ label: t('system.tray.privacy'), click: actions.openPrivacy });
  if (update) {
    const text = update.installsHere ? 'system.tray.restartInstall' : 'system.tray.goDownload';
    menu.push(SEPARATOR, { label: t(text, { ver: update.version }), click: actions.openUpdate });
  }
  // Three dots promise a question before anything happens.
  const quit = interviewActive ? 'system.tray.quitEllipsis' : 'system.tray.quit';
  menu.push(SEPARATOR, { label: t(quit), click: actions.quit });
  return menu;
}
