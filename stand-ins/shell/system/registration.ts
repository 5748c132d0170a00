import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { standInFile } from '../run';
import { strict } from '../strict';

/** What the operating system keeps about the application, beyond its run. */
const loginItemFile = () => standInFile('login-item.json');

/** The calls of `app` that concern the system around it. */
export const registration = {
  setLoginItemSettings({ openAtLogin = false }: Electron.Settings): void {
    writeFileSync(loginItemFile(), JSON.stringify({ openAtLogin }));
  },
  getLoginItemSettings(): { openAtLogin: boolean; wasOpenedAtLogin: boolean } {
    const file = loginItemFile();
    const item = existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : { openAtLogin: false };
    return { ...item, wasOpenedAtLogin: false };
  },
  setAsDefaultProtocolClient: (): boolean => true,
  setAppUserModelId(): void {},
  setAboutPanelOptions(): void {},
  showAboutPanel(): void {},
  dock: undefined,
  // The rest is there on macOS alone, as in the real shell.
  ...(process.platform === 'darwin' && {
    isInApplicationsFolder: (): boolean => true,
    dock: strict('app.dock', { bounce: (): number => 1, hide(): void {}, setIcon(): void {} }),
  }),
};
