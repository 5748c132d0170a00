import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import { Connection, type Session } from './connection';

/** Long enough to write a profile of some hundred megabytes. */
const CLOSE_TIMEOUT_MS = 5000;

const WITH_WINDOWS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];
/** The same browser without windows of its own: it starts in a third of the time. */
const WITHOUT_WINDOWS = ['chromium-headless-shell', 'chrome-headless-shell'];

export function findChromium(env: NodeJS.ProcessEnv, headless: boolean): string {
  const configured = env.QUORVEL_CHROMIUM;
  if (configured) return configured;
  const folders = (env.PATH ?? '').split(delimiter);
  for (const name of headless ? [...WITHOUT_WINDOWS, ...WITH_WINDOWS] : WITH_WINDOWS) {
    const found = folders.map((folder) => join(folder, name)).find((path) => existsSync(path));
    if (found) return found;
  }
  throw new Error('Chromium was not found on PATH. Install it, or name it in QUORVEL_CHROMIUM.');
}

const DISPLAY_VARIABLES = ['DISPLAY', 'WAYLAND_DISPLAY'];

export function hasDisplay(env: NodeJS.ProcessEnv, platform: NodeJS.Platform): boolean {
  return platform !== 'linux' || DISPLAY_VARIABLES.some((name) => env[name]);
}

/** An old terminal or a container may name a display that is gone. */
function adviceOnDisplay(env: NodeJS.ProcessEnv): string {
  const named = DISPLAY_VARIABLES.filter((name) => env[name]);
  if (named.length === 0) return '';
  const places = named.map((name) => `${name}=${env[name]}`).join(' ');
  const without = named.map((name) => `${name}=`).join(' ');
  return `\nIf ${places} is gone, any browser can show the windows instead: ${without} npm start`;
}

interface ChromiumOptions {
  profileDir: string;
  headless: boolean;
  trustedKeys: readonly string[];
  debuggable: boolean;
  withoutCache: boolean;
  microphoneFile: string | undefined;
}

const DISABLED_FEATURES = [
  'OptimizationHints',
  'MediaRouter',
  'AutofillServerCommunication',
  // It would ask a person before a page may open a socket to the development server.
  'LocalNetworkAccessChecks',
  // It would keep the played microphone from reading its file.
  'AudioServiceSandbox',
];

/** What a browser offers above a page, an application doesn't. No argument turns these off. */
const PREFERENCES = {
  translate: { enabled: false },
  credentials_enable_service: false,
};

function prepareProfile(folder: string, withoutCache: boolean): void {
  const preferences = join(folder, 'Default', 'Preferences');
  mkdirSync(dirname(preferences), { recursive: true });
  if (!existsSync(preferences)) writeFileSync(preferences, JSON.stringify(PREFERENCES));
  rmSync(join(folder, 'DevToolsActivePort'), { force: true });
  if (!withoutCache) return;
  // No argument turns it off, but where a file takes its folder's place Chromium does without.
  const cache = join(folder, 'Default', 'Cache');
  rmSync(cache, { recursive: true, force: true });
  writeFileSync(cache, '');
}

/** Nobody looks at these windows, so they do without a graphics library and a process for it. */
const HEADLESS = [
  '--headless',
  '--disable-gpu',
  '--disable-software-rasterizer',
  '--enable-features=NetworkServiceInProcess2',
];

/** Root may not have it, nor may a browser on Ubuntu that no package of the system has brought. */
function hasSandbox(): boolean {
  const isFetched = /\/chromium-\d+\/chrome-linux/.test(process.env.QUORVEL_CHROMIUM ?? '');
  return process.getuid?.() !== 0 && !isFetched;
}

function argumentsFor(options: ChromiumOptions): string[] {
  return [
    `--user-data-dir=${options.profileDir}`,
    '--remote-debugging-pipe',
    '--no-startup-window',
    '--no-first-run',
    '--no-default-browser-check',
    '--disable-default-apps',
    '--disable-extensions',
    // Chromium's own background traffic
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-sync',
    '--disable-quic',
    `--disable-features=${DISABLED_FEATURES.join(',')}`,
    '--metrics-recording-only',
    '--password-store=basic',
    '--use-mock-keychain',
    // A hidden window goes on working, and files may load their neighbours, as in the real shell.
    '--disable-background-timer-throttling',
    '--disable-backgrounding-occluded-windows',
    '--disable-renderer-backgrounding',
    '--autoplay-policy=no-user-gesture-required',
    '--allow-file-access-from-files',
    ...(options.headless ? HEADLESS : []),
    // The second keeps a warning about the first out of the windows.
    ...(hasSandbox() ? [] : ['--no-sandbox', '--test-type']),
    ...(options.microphoneFile
      ? [
          '--use-fake-device-for-media-stream',
          '--use-fake-ui-for-media-stream',
          `--use-file-for-fake-audio-capture=${options.microphoneFile}%noloop`,
        ]
      : []),
    ...(options.debuggable ? ['--remote-debugging-port=0'] : []),
    ...(options.trustedKeys.length > 0
      ? [`--ignore-certificate-errors-spki-list=${options.trustedKeys.join(',')}`]
      : []),
  ];
}

/** The one Chromium of an application run. */
export class Chromium {
  readonly browser: Session;
  readonly #process: ChildProcess;
  readonly #options: ChromiumOptions;
  readonly #ended: Promise<void>;
  #closing = false;

  constructor(options: ChromiumOptions) {
    this.#options = options;
    prepareProfile(options.profileDir, options.withoutCache);
    this.#process = spawn(findChromium(process.env, options.headless), argumentsFor(options), {
      // It prints nothing. But it outlives a core that is killed, to write its profile, and whoever
      // waits for the end of the core's output then waits for that, too.
      stdio: ['ignore', 'inherit', 'ignore', 'pipe', 'pipe'],
      // A group of its own, so that Ctrl+C reaches the application first, and so that the whole
      // family can be ended at once.
      detached: process.platform !== 'win32',
    });
    const [, , , write, read] = this.#process.stdio;
    this.browser = new Connection(write as Writable, read as Readable).browser;
    this.#ended = new Promise((resolve) => this.#process.once('exit', () => resolve()));
    this.#process.once('error', (error) => stopWithout(error.message));
    this.#process.once('exit', (code, signal) => {
      if (this.#closing) return;
      const advice = code && !options.headless ? adviceOnDisplay(process.env) : '';
      stopWithout(`it ended with ${signal ?? code}${advice}`);
    });
    process.once('exit', this.#kill);
  }

  /**
   * Opens a window without tabs and address bar. Only the command line can; a second start on the
   * same profile hands it over to this one.
   */
  async openAppWindow(): Promise<void> {
    // It answers once it has the profile. Until then, the second start would take that.
    await this.browser.send('Browser.getVersion');
    const args = [...argumentsFor(this.#options), '--app=data:text/html,'].filter(
      (arg) => !arg.startsWith('--remote-debugging') && arg !== '--no-startup-window',
    );
    spawn(findChromium(process.env, false), args, { stdio: 'ignore' });
  }

  /** The address at which a test can connect to the pages. */
  async debuggingAddress(): Promise<string> {
    const file = join(this.#options.profileDir, 'DevToolsActivePort');
    for (;;) {
      const [port, path] = existsSync(file) ? readFileSync(file, 'utf8').split('\n') : [];
      if (port && path) return `ws://127.0.0.1:${port}${path}`;
      await wait(20);
    }
  }

  /** Lets Chromium write its profile, so that page storage survives. */
  async close(): Promise<void> {
    this.#closing = true;
    this.browser.tell('Browser.close');
    await Promise.race([this.#ended, wait(CLOSE_TIMEOUT_MS, undefined, { ref: false })]);
    this.#kill();
    process.off('exit', this.#kill);
  }

  readonly #kill = (): void => {
    const { pid, exitCode, signalCode } = this.#process;
    if (pid === undefined || exitCode !== null || signalCode !== null) return;
    try {
      process.kill(process.platform === 'win32' ? pid : -pid, 'SIGKILL');
    } catch {
      // It ended by itself meanwhile.
    }
  };
}

/** Windows without a browser would only look as if they hung. */
function stopWithout(reason: string): void {
  console.error(`The browser that shows the windows is gone: ${reason}`);
  process.exit(1);
}
