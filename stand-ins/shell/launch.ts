import { type ChildProcess, spawn } from 'node:child_process';
import { createHash, X509Certificate } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { ControlMessage, ControlRequest } from './control';
import type { Controls } from './controls';
import {
  defaultUserDataDir,
  readManifest,
  SETTINGS_VARIABLE,
  type ShellSettings,
} from './settings';

export interface LaunchOptions {
  /** The folder with `package.json` and the built `dist`. */
  appDir: string;
  packaged?: boolean;
  /** Another system than this machine's, as far as it can be played. */
  platform?: NodeJS.Platform;
  userDataDir?: string;
  args?: string[];
  env?: Record<string, string>;
  /** A PEM file with certificates that the core and the pages accept beside the public ones. */
  trustedCertificates?: string;
  /** For tests: the pages can be connected to, and no window shows on a screen. */
  debuggable?: boolean;
  sound?: ShellSettings['sound'];
  /** Where the built stand-in lies, for a caller that runs this file from its source. */
  standInDir?: string;
  /** Gets each piece of the application's output as it comes. */
  onOutput?(text: string): void;
}

/** Closing the browser takes a tenth of a second, on a busy machine a few. */
const END_TIMEOUT_MS = 8000;

type Result<K extends keyof Controls> = Awaited<ReturnType<Controls[K]>>;

/** The running application, seen from outside. */
export interface Shell {
  /** Reads or moves what has no picture: the tray, dialogs, displays, shortcuts and the like. */
  ask<K extends keyof Controls>(name: K, ...args: Parameters<Controls[K]>): Promise<Result<K>>;
  /** Settles with the exit code once the application and its browser have gone for good. */
  readonly exited: Promise<number>;
  readonly pid: number | undefined;
  /** Ends it as the system would on logging out. */
  terminate(): void;
  /** Ends it at once, whatever it is doing, and settles when nothing of it is left. */
  end(): Promise<void>;
  /** Ends it as a power cut would. */
  kill(): void;
}

export function launchShell(options: LaunchOptions): Shell {
  const settings: ShellSettings = {
    platform: options.platform ?? process.platform,
    appDir: options.appDir,
    packaged: options.packaged ?? false,
    userDataDir: options.userDataDir ?? defaultUserDataDir(readManifest(options.appDir)),
    trustedKeys: options.trustedCertificates ? keysOf(options.trustedCertificates) : [],
    debuggable: options.debuggable ?? false,
    sound: options.sound,
  };
  const entry = join(options.appDir, 'dist', 'main', 'index.js');
  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  let lastId = 0;
  let child: ChildProcess;
  let nextArgs: string[] | undefined;
  let settleExit: (code: number) => void;
  const exited = new Promise<number>((resolve) => {
    settleExit = resolve;
  });

  function start(args: string[]): void {
    // As an address: the drive of a Windows path would be taken for a scheme.
    const loader = pathToFileURL(join(options.standInDir ?? import.meta.dirname, 'loader.js')).href;
    // Like the real shell, it takes a debugger's switches from among those of the application.
    const inspect = args.filter((arg) => /^--inspect(-brk|-port)?(=|$)/.test(arg));
    child = spawn(process.execPath, [...inspect, '--import', loader, ...args], {
      cwd: options.appDir,
      stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
      serialization: 'advanced',
      // Linux shares the processor out by sessions, and each browser has its own. Left in that of
      // the tests, all cores together would get as much as one browser.
      detached: settings.debuggable && process.platform === 'linux',
      env: {
        ...process.env,
        ...(options.trustedCertificates
          ? { NODE_EXTRA_CA_CERTS: options.trustedCertificates }
          : {}),
        ...options.env,
        [SETTINGS_VARIABLE]: JSON.stringify(settings),
      },
    });
    for (const stream of [child.stdout, child.stderr]) {
      stream?.setEncoding('utf8').on('data', (text: string) => options.onOutput?.(text));
    }
    child.on('message', (message) => receive(message as ControlMessage));
    // Unlike "exit", this comes after its last words, and after the browser that shares its output.
    child.once('close', (code, signal) => {
      for (const { reject } of waiting.values()) reject(new Error('The application has ended'));
      waiting.clear();
      const again = nextArgs;
      nextArgs = undefined;
      if (again) start(again);
      else settleExit(code ?? (signal ? 1 : 0));
    });
  }

  function receive(message: ControlMessage): void {
    switch (message.kind) {
      case 'relaunch':
        nextArgs = message.args;
        break;
      case 'answer':
        waiting.get(message.id)?.resolve(message.value);
        waiting.delete(message.id);
        break;
      case 'failure':
        waiting.get(message.id)?.reject(new Error(message.message));
        waiting.delete(message.id);
    }
  }

  const ask: Shell['ask'] = (name, ...args) =>
    new Promise((resolve, reject) => {
      const id = ++lastId;
      waiting.set(id, { resolve: resolve as (value: unknown) => void, reject });
      const request: ControlRequest = { id, name, args };
      child.send(request, (error) => error && reject(error));
    });

  start([entry, ...(options.args ?? [])]);
  return {
    ask,
    exited,
    async end() {
      const hangs = setTimeout(() => child.kill('SIGKILL'), END_TIMEOUT_MS);
      await ask('exit').catch(() => {});
      await exited;
      clearTimeout(hangs);
    },
    get pid() {
      return child.pid;
    },
    terminate: () => void child.kill('SIGTERM'),
    kill: () => void child.kill('SIGKILL'),
  };
}

/** Chromium takes single keys, where Node takes the file. */
function keysOf(pemFile: string): string[] {
  const certificates = readFileSync(pemFile, 'utf8').match(
    /-----BEGIN CERT[\s\S]+?-----END [^-]+-----/g,
  );
  return (certificates ?? []).map((pem) => {
    const key = new X509Certificate(pem).publicKey.export({ type: 'spki', format: 'der' });
    return createHash('sha256').update(key).digest('base64');
  });
}
