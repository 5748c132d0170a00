import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { onTestFinished } from 'vitest';
import { SESSION_KEY } from '#shared/session/session-key';
import { makePackagedForm } from '../scripts/packaged-form';
import { LOGIN } from '../stand-ins/server/seed';
import { type RunningServer, startServer } from '../stand-ins/server/server';
import { type LaunchOptions, launchShell, type Shell } from '../stand-ins/shell/launch';
import { ShellPages } from '../stand-ins/shell/pages';
import { askCore } from './ask-core';
import { knownGuides } from './known-guides';
import { pressOnlyWhatIsOpen, settle } from './page-verbs';
import { PATIENCE_MS } from './patience';
import { bePatientWithFloatingPage } from './time-limits';

const root = join(import.meta.dirname, '..');

const MODELS_READY = '[SttInfer] ready';

/** A page that hangs answers nobody. */
const LAST_LOOK_MS = 5000;

interface QuorvelOptions {
  /** A server of the test's own; without it, a new one is started and ends with the test. */
  server?: RunningServer;
  /** The folder of an earlier run, to start where that one ended. */
  userData?: string;
  /** Settings that differ from those of an ordinary packaged build. */
  config?: Record<string, unknown>;
  /**
   * Installs the speech models. Loading them costs more than all the rest of a start, so they are
   * there only for tests in which somebody is listened to.
   */
  listens?: boolean;
  /** A file of the installation that got lost, by its path inside it. */
  lacking?: string;
  /** No native audio module is installed, and the computer's devices play these. */
  sound?: LaunchOptions['sound'];
  args?: string[];
  env?: Record<string, string>;
  /** The system that the application finds itself on, if not this machine's. */
  platform?: NodeJS.Platform;
}

/** An application for one test alone: everything ends and is removed with that test. */
export async function startQuorvel(options: QuorvelOptions = {}): Promise<Quorvel> {
  const quorvel = await launchQuorvel(options);
  onTestFinished(async ({ task }) => {
    if (task.result?.state === 'fail') console.error(await quorvel.lastSeen());
    await quorvel.stop();
  });
  return quorvel;
}

/**
 * Starts the packaged application as a person does, with a server of its own and an empty user-data
 * folder. It has to be ended by `stop`.
 */
export async function launchQuorvel(options: QuorvelOptions = {}): Promise<Quorvel> {
  const folder = mkdtempSync(join(tmpdir(), 'quorvel-'));
  const server = options.server ?? (await startServer({ tls: true }));
  const appDir = join(folder, 'app');
  const apiBase = server.url;
  const updateFeedUrl = new URL('/updates', apiBase).href;
  makePackagedForm({
    into: appDir,
    config: { apiBase, updateFeedUrl, aigcProducerCode: '', ...options.config },
  });

  if (!options.sound) installCaptureModule(appDir);
  if (!options.listens) rmSync(join(appDir, 'resources/stt-models'), { recursive: true });
  if (options.lacking) rmSync(join(appDir, options.lacking), { recursive: true });

  const log: string[] = [];
  const userData = options.userData ?? join(folder, 'user-data');
  const shell = launchShell({
    appDir,
    packaged: true,
    userDataDir: userData,
    debuggable: true,
    sound: options.sound,
    standInDir: join(root, '.cache/stand-ins/shell'),
    onOutput: (text) => log.push(text),
    ...(options.args ? { args: options.args } : {}),
    ...(options.platform ? { platform: options.platform } : {}),
    env: { QUORVEL_PLAYED_SITES: new URL('/sites', apiBase).href, ...options.env },
    trustedCertificates: server.caCertificate.path,
  });
  // An application that ends at its start never answers, and its test will say so.
  bePatientWithFloatingPage(shell).catch(() => {});
  return new Quorvel(shell, server, userData, log, options.listens ?? false, async () => {
    if (!options.server) await server.close();
    // Windows may hold files of a browser that has just ended, and `rmSync` wouldn't wait for them.
    await rm(folder, { recursive: true, force: true, maxRetries: 5 });
  });
}

/** A folder under the native module's name is loaded in its place, as a package. */
function installCaptureModule(appDir: string): void {
  const folder = join(appDir, 'resources/native/build/Release/quorvel_audio_capture.node');
  mkdirSync(folder, { recursive: true });
  const main = join(root, '.cache/stand-ins/capture/index.cjs');
  writeFileSync(join(folder, 'package.json'), JSON.stringify({ main }));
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
    readonly listens: boolean,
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

  /** Tells what has come of a test that failed, which may happen on somebody else's machine only. */
  async lastSeen(): Promise<string> {
    const silence = ['No window answers'];
    const texts = this.#readWindows().catch(() => silence);
    const shown = await Promise.race([texts, wait(LAST_LOOK_MS, silence)]);
    const asked = this.server.log.slice(-30).map(({ request, status }) => `${status} ${request}`);
    return ['Windows:', ...shown, 'Server:', ...asked, 'Core:', this.log.slice(-5000)].join('\n');
  }

  async #readWindows(): Promise<string[]> {
    const windows = await this.shell.ask('listWindows');
    return Promise.all(
      windows.map(async ({ id, url }) => {
        const page = await this.#pages.find(id);
        return `${url}\n${await page?.innerText('body')}`;
      }),
    );
  }

  mainWindow(): Promise<Page> {
    return this.windowAt((hash) => !/^#\/(floating|screenshot-overlay|reminder-card)/.test(hash));
  }

  floatingWindow(): Promise<Page> {
    return this.windowAt((hash) => hash.startsWith('#/floating'));
  }

  /** Waits for the window whose page has such a route, and until that page has started. */
  async windowAt(isWanted: (hash: string) => boolean): Promise<Page> {
    const page = await this.until('the window', async () => {
      const windows = await this.shell.ask('listWindows');
      const found = windows.find(({ url }) => url !== '' && isWanted(new URL(url).hash));
      return found && this.#pages.find(found.id);
    });
    page.setDefaultTimeout(PATIENCE_MS);
    await drawn(page);
    await pressOnlyWhatIsOpen(page);
    return page;
  }

  /**
   * Opens the main window's page anew for somebody whose session is stored, and nothing else but that
   * they know the guides, unless they are a `newcomer`. Any other phone than the seeded one has an
   * empty account.
   */
  async signIn({ phone = LOGIN.phone, at = '/', newcomer = false } = {}): Promise<Page> {
    const page = await this.mainWindow();
    const login = this.server.steer.signIn(phone, await askCore(page, 'app:device-id'));
    const state = {
      token: await askCore(page, 'secret:seal', login.token),
      refreshToken: await askCore(page, 'secret:seal', login.refreshToken ?? ''),
      user: login.user,
      isLoggedIn: true,
    };
    const guides = newcomer ? {} : knownGuides(login.user.id);
    await reopen(page, at, { ...guides, [SESSION_KEY]: JSON.stringify({ state }) });
    return page;
  }

  /** Opens the main window's page anew with nothing stored, which leads to the login. */
  async forgetEverybody(): Promise<Page> {
    const page = await this.mainWindow();
    await reopen(page, '/', {});
    return page;
  }

  /** Until then speech is told by loudness, so what is heard would depend on the machine's speed. */
  async modelsLoaded(times = 1): Promise<void> {
    if (!this.listens) throw new Error('Quorvel has no speech models: start it with `listens`');
    await this.until('its models loaded', async () => this.log.split(MODELS_READY).length > times);
  }

  /** A page that has crashed stays dead to the test, even once it is loaded again: find all anew. */
  forgetPages(): Promise<void> {
    return this.#pages.close();
  }

  /** What a person could tell about the window of a page. */
  async windowOf(page: Page) {
    for (const window of await this.shell.ask('listWindows')) {
      if ((await this.#pages.find(window.id)) === page) return window;
    }
    throw new Error('No window shows this page');
  }

  /** Drags the window of a page to a size; it gets no smaller than it may. */
  async resize(page: Page, width: number, height: number): Promise<void> {
    await this.shell.ask('moveWindow', (await this.windowOf(page)).id, { width, height });
    const { bounds } = await this.windowOf(page);
    await page.waitForFunction(
      (size) => innerWidth === size.width && innerHeight === size.height,
      bounds,
    );
  }

  /** Asks again until there is something, or until the application has plainly failed. */
  async until<T>(what: string, look: () => Promise<T | undefined | false>): Promise<T> {
    const deadline = performance.now() + PATIENCE_MS;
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

  /** Kills the core as soon as a part of what the pages have stored would outlive it. */
  async killOnceWritten(part: string): Promise<void> {
    await this.until(`${part} written down`, async () =>
      JSON.stringify(await this.shell.ask('writtenPageStorage')).includes(part),
    );
    this.shell.kill();
    await this.shell.exited;
  }

  /** Ends what is still running, and removes what it left. */
  async stop(): Promise<void> {
    await this.#pages.close();
    await this.shell.end();
    await this.tidy();
  }
}

const drawn = (page: Page): Promise<void> =>
  page.locator('#root > *').first().waitFor({ state: 'attached' });

async function reopen(page: Page, path: string, stored: Record<string, string>): Promise<void> {
  await settle(page, async () => {
    const loaded = page.waitForEvent('load');
    await page.evaluate(
      ({ path, stored }) => {
        // After the last words of the page that leaves.
        addEventListener('pagehide', () => {
          sessionStorage.clear();
          localStorage.clear();
          Object.assign(localStorage, stored);
        });
        history.replaceState(null, '', `#${path}`);
        location.reload();
      },
      { path, stored },
    );
    await loaded;
    await drawn(page);
  });
}
