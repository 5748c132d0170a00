import { spawn } from 'node:child_process';
import { homedir, tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { closeBrowser } from './browser';
import { control } from './control';
import { InstanceLock, type Launch } from './instance-lock';
import { manifest, settings, standInFile } from './run';
import { ShellEvent, strictEmitter } from './strict';
import { roleActions } from './system/menu';
import { registration } from './system/registration';
import { BrowserWindow, windowEvents } from './windows/browser-window';

type Quitting =
  | { kind: 'no' }
  /** Every window is asked to close; one that refuses ends it. */
  | { kind: 'closing-windows' }
  | { kind: 'exiting' };

class App extends strictEmitter('app') {
  readonly isPackaged = settings.packaged;
  readonly name = manifest.productName ?? manifest.name;
  readonly #lock = new InstanceLock(dirname(standInFile('running-instance')));
  readonly #ready = new Promise<void>((resolve) => this.once('ready', () => resolve()));
  readonly #paths = new Map<string, string>();
  #isReady = false;
  #quitting: Quitting = { kind: 'no' };
  #relaunch: { args: string[] } | undefined;

  constructor() {
    super();
    windowEvents.on('created', (window) => {
      this.emit('browser-window-created', new ShellEvent(), window);
      this.emit('web-contents-created', new ShellEvent(), window.webContents);
    });
    windowEvents.on('focus', (window) =>
      this.emit('browser-window-focus', new ShellEvent(), window),
    );
    windowEvents.on('blur', (window) => this.emit('browser-window-blur', new ShellEvent(), window));
    windowEvents.on('close-prevented', () => {
      if (this.#quitting.kind === 'closing-windows') this.#quitting = { kind: 'no' };
    });
    // The tray has no picture here, so nobody could bring a window back.
    windowEvents.on('closed-by-person', () => {
      if (BrowserWindow.getAllWindows().length === 0) this.quit();
    });
    windowEvents.on('closed', () => {
      if (BrowserWindow.getAllWindows().length > 0) return;
      if (this.#quitting.kind === 'closing-windows') this.#finishQuit();
      else if (this.#quitting.kind === 'no' && !this.emit('window-all-closed')) this.quit();
    });
  }

  /** Called once the core's modules have loaded. */
  start(): void {
    if (this.#quitting.kind === 'exiting') return;
    this.emit('will-finish-launching');
    this.#isReady = true;
    this.emit('ready', new ShellEvent(), {});
  }

  isReady(): boolean {
    return this.#isReady;
  }

  whenReady(): Promise<void> {
    return this.#ready;
  }

  getName(): string {
    return this.name;
  }

  getVersion(): string {
    return manifest.version;
  }

  getAppPath(): string {
    return settings.appDir;
  }

  getLocale(): string {
    return 'zh-CN';
  }

  getPath(name: string): string {
    const home = homedir();
    const known: Record<string, string> = {
      home,
      appData: dirname(settings.userDataDir),
      userData: settings.userDataDir,
      sessionData: settings.userDataDir,
      logs: join(settings.userDataDir, 'logs'),
      temp: tmpdir(),
      exe: process.execPath,
      module: process.execPath,
      desktop: join(home, 'Desktop'),
      documents: join(home, 'Documents'),
      downloads: join(home, 'Downloads'),
    };
    const path = this.#paths.get(name) ?? known[name];
    if (path === undefined) throw new Error(`Failed to get '${name}' path`);
    return path;
  }

  setPath(name: string, path: string): void {
    this.#paths.set(name, path);
  }

  // One instance

  requestSingleInstanceLock(data?: unknown): boolean {
    const launch: Launch = { argv: process.argv, cwd: process.cwd(), data };
    return this.#lock.request(launch, ({ argv, cwd, data: given }) =>
      this.emit('second-instance', new ShellEvent(), argv, cwd, given),
    );
  }

  hasSingleInstanceLock(): boolean {
    return this.#lock.held;
  }

  releaseSingleInstanceLock(): void {
    this.#lock.release();
  }

  // The end

  quit(): void {
    if (this.#quitting.kind !== 'no') return;
    const event = new ShellEvent();
    this.emit('before-quit', event);
    if (event.defaultPrevented || this.#quitting.kind !== 'no') return;
    const windows = BrowserWindow.getAllWindows();
    if (windows.length === 0) this.#finishQuit();
    else this.#quitting = { kind: 'closing-windows' };
    for (const window of windows) {
      if (this.#quitting.kind === 'closing-windows') window.close();
    }
  }

  #finishQuit(): void {
    const event = new ShellEvent();
    this.emit('will-quit', event);
    if (event.defaultPrevented) this.#quitting = { kind: 'no' };
    else this.exit(0);
  }

  exit(code = 0): void {
    if (this.#quitting.kind === 'exiting') return;
    this.#quitting = { kind: 'exiting' };
    this.emit('quit', new ShellEvent(), code);
    closeBrowser().finally(() => {
      this.#lock.release();
      if (this.#relaunch) this.#startAgain(this.#relaunch.args);
      process.exit(code);
    });
  }

  relaunch(options: { args?: string[] } = {}): void {
    this.#relaunch = { args: options.args ?? process.argv.slice(1) };
  }

  /** A launcher starts the next run itself, so that it keeps hold of the application. */
  #startAgain(args: string[]): void {
    if (control.tell({ kind: 'relaunch', args })) return;
    spawn(process.execPath, [...process.execArgv, ...args], {
      detached: true,
      stdio: 'ignore',
    }).unref();
  }
}

export const app = Object.assign(new App(), registration);

roleActions.set('quit', () => app.quit());
roleActions.set('about', () => app.showAboutPanel());

export const appControls = {
  /** A link of the application's own kind, opened elsewhere. macOS hands it to the running one. */
  openUrl: (url: string): void => void app.emit('open-url', new ShellEvent(), url),
  /** The person comes back to the application through the dock. */
  activate: (): void => void app.emit('activate', new ShellEvent(), false),
  quit: (): void => app.quit(),
  /** Ends the run without asking anybody, but leaves a whole profile. */
  exit: (): void => app.exit(0),
};
