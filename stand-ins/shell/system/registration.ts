import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import type { AboutPanelOptionsOptions } from 'electron';
import { standInFile } from '../run';
import { strict } from '../strict';

/** What the operating system keeps about the application, beyond its run. */
export interface Registration {
  openAtLogin: boolean;
  loginArgs: string[];
  protocols: string[];
}

const file = () => standInFile('system-registration.json');

function read(): Registration {
  const nothing = { openAtLogin: false, loginArgs: [], protocols: [] };
  return existsSync(file()) ? JSON.parse(readFileSync(file(), 'utf8')) : nothing;
}

function change(patch: Partial<Registration>): void {
  writeFileSync(file(), JSON.stringify({ ...read(), ...patch }));
}

let aboutPanel: AboutPanelOptionsOptions = {};
let aboutPanelShown = 0;
let dockBounces = 0;
let dockVisible = true;

/** The calls of `app` that concern the system around it. */
export const registration = {
  setLoginItemSettings({ openAtLogin = false, args = [] }: Electron.Settings): void {
    change({ openAtLogin, loginArgs: args });
  },
  getLoginItemSettings() {
    const { openAtLogin } = read();
    const status = openAtLogin ? 'enabled' : 'not-registered';
    return { openAtLogin, wasOpenedAtLogin: false, status, launchItems: [] };
  },
  setAsDefaultProtocolClient(protocol: string): boolean {
    change({ protocols: [...new Set([...read().protocols, protocol])] });
    return true;
  },
  removeAsDefaultProtocolClient(protocol: string): boolean {
    change({ protocols: read().protocols.filter((known) => known !== protocol) });
    return true;
  },
  isDefaultProtocolClient: (protocol: string): boolean => read().protocols.includes(protocol),
  setAboutPanelOptions(options: AboutPanelOptionsOptions): void {
    aboutPanel = options;
  },
  showAboutPanel(): void {
    aboutPanelShown++;
  },
  isInApplicationsFolder: (): boolean => true,
  setAppUserModelId(): void {},
  /** Only macOS has one. */
  dock:
    process.platform === 'darwin'
      ? strict('app.dock', {
          bounce: (): number => ++dockBounces,
          cancelBounce(): void {},
          setIcon(): void {},
          hide(): void {
            dockVisible = false;
          },
          show: async (): Promise<void> => {
            dockVisible = true;
          },
          isVisible: (): boolean => dockVisible,
        })
      : undefined,
};

export const registrationControls = {
  readRegistration: (): Registration => read(),
  /** The person switches the login item in the system's settings. */
  setLoginItem: (openAtLogin: boolean): void => change({ openAtLogin }),
  readAboutPanel: () => ({ options: aboutPanel, timesShown: aboutPanelShown }),
  countDockBounces: (): number => dockBounces,
};
