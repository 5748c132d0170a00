import { spawn } from 'node:child_process';
import { dirname } from 'node:path';
import { closeBrowser, headless, realDisplays } from './browser';
import { control } from './control';
import { InstanceLock, type Launch } from './instance-lock';
import { endPageStorage } from './page-storage';
import { becomeReady, isReady } from './ready';
import { manifest, settings, standInFile } from './run';
import { ShellEvent, strict, strictEmitter } from './strict';
import { registration } from './system/registration';
import { screen } from './system/screen';
import { BrowserWindow, windowEvents } from './windows/browser-window';

const EVENTS = [
  'will-finish-launching',
  'ready',
  // These two come from the dock and the Finder alone.
  'activate',
  'open-url',
  'second-instance',
  'child-process-gone',
  'browser-window-created',
  'window-all-closed',
  'before-quit',
  'will-quit',
];

type Quitting =
  | { kind: 'no' }
  /** Every window is asked to close; one that refuses ends it. */
  | { kind: 'closing-windows' }
  | { kind: 'exiting' };

class App extends strictEmitter('app', EVENTS) {
  readonly isPackaged = settings.packaged;
  readonly isReady = isReady;
  readonly commandLine = strict('app.commandLine', {
    appendSwitch(name: string): void {
      if (name !== 'disable-http-cache') throw new Error(`The stand-in shell knows no "${name}"`);
      settings.withoutCache = true;
    },
  });
  #lock: InstanceLock | undefined;
  readonly #ready = new Promise<void>((resolve) => this.once('ready', () => resolve()));
  #quitting: Quitting = { kind: 'no' };
  #relaunch: { args: string[] } | undefined;

  constructor() {
    super();
    windowEvents.on('created', (window) => {
      this.emit('browser-window-created', new ShellEvent(), window);
    });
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
  async start(): Promise<void> {
    // A run without the lock, such as a self-test, may go on beside one that has the browser.
    if (!headless && this.#lock?.isHeld) screen.takeUp(await realDisplays());
    if (this.#quitting.kind === 'exiting') return;
    this.emit('will-finish-launching');
    becomeReady();
    this.emit('ready', new ShellEvent(), {});
  }

  whenReady(): Promise<void> {
    return this.#ready;
  }

  getName(): string {
    return manifest.productName ?? manifest.name;
  }

  getVersion(): string {
    return manifest.version;
  }

  getAppPath(): string {
    return settings.appDir;
  }

  getPath(name: string): string {
    if (name === 'userData') return settings.userDataDir;
    // Runs side by side share no files.
    if (name === 'temp') return standInFile('temp');
    throw new Error(`The stand-in shell doesn't know the path of "${name}"`);
  }

  setPath(name: string, path: string): void {
    if (name !== 'userData') throw new Error(`The stand-in shell can't move the path of "${name}"`);
    settings.userDataDir = path;
  }

  // One instance

  requestSingleInstanceLock(data?: unknown): boolean {
    const launch: Launch = { argv: process.argv, cwd: process.cwd(), data };
    this.#lock ??= new InstanceLock(dirname(standInFile('running-instance')));
    return this.#lock.request(launch, async ({ argv, cwd, data: given }) => {
      await this.#ready;
      this.emit('second-instance', new ShellEvent(), argv, cwd, given);
    });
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
    else this.#shutDown(0);
  }

  /** Asks nobody. Before the application is ready, not another line of the core runs. */
  exit(code = 0): void {
    if (isReady()) this.#shutDown(code);
    else this.#end(code);
  }

  #shutDown(code: number): void {
    if (this.#quitting.kind === 'exiting') return;
    this.#quitting = { kind: 'exiting' };
    for (const window of BrowserWindow.getAllWindows()) window.destroy();
    closeBrowser()
      .then(endPageStorage)
      .finally(() => this.#end(code));
  }

  #end(code: number): never {
    this.#lock?.release();
    if (this.#relaunch) this.#startAgain(this.#relaunch.args);
    process.exit(code);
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

export const appControls = {
  quit: (): void => app.quit(),
  /** Ends the run without asking anybody, but leaves a whole profile. */
  exit: (): void => app.exit(0),
};
