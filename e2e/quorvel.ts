import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { onTestFinished, TestRunner } from 'vitest';
import { makePackagedForm } from '../scripts/packaged-form';
import { type RunningServer, startServer } from '../stand-ins/server/server';
import { launchShell, type Shell } from '../stand-ins/shell/launch';
import { ShellPages } from '../stand-ins/shell/pages';

const root = join(import.meta.dirname, '..');

/** Longer than any window takes to appear, even with all tests running at once. */
const APPEAR_TIMEOUT_MS = 30_000;

export interface QuorvelOptions {
  /** A server of the test's own; without it, a new one is started and ends with the test. */
  server?: RunningServer;
  /** The folder of an earlier run, to start where that one ended. */
  userData?: string;
  /** Settings that differ from those of an ordinary packaged build. */
  config?: Record<string, unknown>;
  /** A file of the installation that got lost, by its path inside it. */
  lacking?: string;
  args?: string[];
  env?: Record<string, string>;
}

/**
 * Starts the packaged application as a person does, with a server of its own and an empty user-data
 * folder. Everything ends and is removed with the test that started it; started outside a test, it
 * has to be ended by `stop`.
 */
export async function startQuorvel(options: QuorvelOptions = {}): Promise<Quorvel> {
  const folder = mkdtempSync(join(tmpdir(), 'quorvel-'));
  const server = options.server ?? (await startServer({ tls: true }));
  const appDir = join(folder, 'app');
  const apiBase = server.url;
  const updateFeedUrl = new URL('/updates', apiBase).href;
  makePackagedForm({
    into: appDir,
    config: { apiBase, updateFeedUrl, aigcProducerCode: '', ...options.config },
  });

  if (options.lacking) rmSync(join(appDir, options.lacking));

  const log: string[] = [];
  const userData = options.userData ?? join(folder, 'user-data');
  const shell = launchShell({
    appDir,
    packaged: true,
    userDataDir: userData,
    debuggable: true,
    standInDir: join(root, '.cache/stand-ins/shell'),
    onOutput: (text) => log.push(text),
    ...(options.args ? { args: options.args } : {}),
    ...(options.env ? { env: options.env } : {}),
    trustedCertificates: server.caCertificate.path,
  });
  const quorvel = new Quorvel(shell, server, userData, log, async () => {
    if (!options.server) await server.close();
    rmSync(folder, { recursive: true, force: true });
  });
  if (TestRunner.getCurrentTest()) onTestFinished(() => quorvel.stop());
  return quorvel;
}

/** The running application, with the verbs of the person who uses it. */
export class Quorvel {
  exitCode: number | undefined;
  readonly #pages: ShellPages;

  constructor(
    /** Tray, menus, dialogs, displays and whatever else has no page: see `Controls`. */
    readonly shell: Shell,
    readonly server: RunningServer,
    readonly userData: string,
    readonly output: readonly string[],
    private readonly tidy: () => Promise<void>,
  ) {
    this.#pages = new ShellPages(shell);
    shell.exited.then((code) => {
      this.exitCode = code;
    });
  }

  /** All that the core has written so far. */
  get log(): string {
    return this.output.join('');
  }

  mainWindow(): Promise<Page> {
    return this.windowAt((hash) => !/^#\/(floating|screenshot-overlay|reminder-card)/.test(hash));
  }

  floatingWindow(): Promise<Page> {
    return this.windowAt((hash) => hash.startsWith('#/floating'));
  }

  /** Waits for the window whose page has such a route. */
  async windowAt(isWanted: (hash: string) => boolean): Promise<Page> {
    return this.until('the window', async () => {
      const windows = await this.shell.ask('listWindows');
      const found = windows.find(({ url }) => url !== '' && isWanted(new URL(url).hash));
      return found && this.#pages.find(found.id);
    });
  }

  /** Asks again until there is something, or until the application has plainly failed. */
  async until<T>(what: string, look: () => Promise<T | undefined | false>): Promise<T> {
    const deadline = performance.now() + APPEAR_TIMEOUT_MS;
    for (;;) {
      const found = this.exitCode === undefined ? await look() : undefined;
      if (found) return found;
      if (this.exitCode !== undefined || performance.now() > deadline) {
        throw new Error(`Quorvel doesn't show ${what}. It has written:\n${this.log}`);
      }
      await wait(50);
    }
  }

  /** Quits as a person does; gives the exit code. */
  async quit(): Promise<number> {
    await this.shell.ask('quit').catch(() => {});
    return this.shell.exited;
  }

  /** Ends what is still running, and removes what it left. */
  async stop(): Promise<void> {
    await this.#pages.close();
    await this.shell.end();
    await this.tidy();
  }
}
