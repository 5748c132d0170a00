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
  practiceActive: boolean;
  update: TrayUpdate | undefined;
}

export interface TrayActions {
  showMain(): void;
  toggleFloating(): void;
  openPrivacy(): void;
  /** Leaves the application, after a question while an interview runs. */
  quit(): void;
}

const SEPARATOR: MenuItemConstructorOptions = { type: 'separator' };

/** The whole menu for what is the case now; it is replaced, never edited. */
export function trayMenu(facts: TrayFacts, actions: TrayActions): MenuItemConstructorOptions[] {
  const { privacyLine, interviewActive } = facts;
  const menu: MenuItemConstructorOptions[] = [
    { label: privacyLine, enabled: false },
    SEPARATOR,
    { label: t('system.tray.showMain'), click: () => actions.showMain() },
  ];
  if (interviewActive) {
    menu.push({ label: t('system.tray.toggleFloating'), click: () => actions.toggleFloating() });
  }
  menu.push({ label: t('system.tray.privacy'), click: () => actions.openPrivacy() });
  menu.push(...updateEntry(facts));
  // Three dots promise a question before anything happens.
  const quit = interviewActive ? 'system.tray.quitEllipsis' : 'system.tray.quit';
  menu.push(SEPARATOR, { label: t(quit), click: () => actions.quit() });
  return menu;
}

function updateEntry(facts: TrayFacts): MenuItemConstructorOptions[] {
  const { platform, interviewActive, practiceActive, update } = facts;
  const restarts = platform === 'darwin';
  // The restart would end the interview or the practice.
  if (!update || (restarts && (interviewActive || practiceActive))) return [];
  const label = restarts ? 'system.tray.restartInstall' : 'system.tray.goDownload';
  return [SEPARATOR, { label: t(label, { ver: update.version }), click: () => update.open() }];
}
