import type { MenuItemConstructorOptions } from 'electron';
import { t } from '#shared/text/i18n';

export interface TrayUpdate {
  version: string;
  /** On macOS it installs and restarts; elsewhere the user is led to the download. */
  open: () => void;
}

export interface TrayFacts {
  platform: string;
  /** One line about what protects the user. */
  privacyLine: string;
  interviewActive: boolean;
  update: TrayUpdate | undefined;
}

export interface TrayActions {
  showMain(): void;
  toggleFloating(): void;
  openPrivacy(): void;
  /** Leaves the application, after a question while an interview runs; `by` says how. */
  quit(by?: () => void): void;
}

const SEPARATOR: MenuItemConstructorOptions = { type: 'separator' };

/** The whole menu for what is the case now; it is replaced, never edited. */
export function trayMenu(facts: TrayFacts, actions: TrayActions): MenuItemConstructorOptions[] {
  const { privacyLine, interviewActive, update } = facts;
  const menu: MenuItemConstructorOptions[] = [
    { label: privacyLine, enabled: false },
    SEPARATOR,
    { label: t('system.tray.showMain'), click: () => actions.showMain() },
  ];
  if (interviewActive) {
    menu.push({ label: t('system.tray.toggleFloating'), click: () => actions.toggleFloating() });
  }
  menu.push({ label: t('system.tray.privacy'), click: () => actions.openPrivacy() });
  if (update) menu.push(SEPARATOR, updateEntry(facts.platform, update, actions));
  // Three dots promise a question before anything happens.
  const quit = interviewActive ? 'system.tray.quitEllipsis' : 'system.tray.quit';
  menu.push(SEPARATOR, { label: t(quit), click: () => actions.quit() });
  return menu;
}

function updateEntry(
  platform: string,
  { version, open }: TrayUpdate,
  actions: TrayActions,
): MenuItemConstructorOptions {
  const ver = { ver: version };
  return platform === 'darwin'
    ? { label: t('system.tray.restartInstall', ver), click: () => actions.quit(open) }
    : { label: t('system.tray.goDownload', ver), click: () => open() };
}
