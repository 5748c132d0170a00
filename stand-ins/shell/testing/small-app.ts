import { spawn } from 'node:child_process';
import { copyFileSync, mkdirSync, mkdtempSync, readdirSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { onTestFinished, vi } from 'vitest';
import { type LaunchOptions, launchShell, type Shell } from '../launch';
import { ShellPages } from '../pages';

type Core = (electron: typeof import('electron')) => void;

/** Where the build leaves the stand-in shell. */
const standInDir = join(import.meta.dirname, '../../../.cache/stand-ins/shell');

interface SmallApp {
  shell: Shell;
  userDataDir: string;
  /** The page of the window that was opened first, second and so on. */
  page(windowId?: number): Promise<Page>;
  output(): string;
}

/** An application whose core is one function. It has to bring along all that it uses. */
function makeApp(core: Core) {
  const folder = mkdtempSync(join(tmpdir(), 'small-app-'));
  const appDir = join(folder, 'app');
  mkdirSync(join(appDir, 'dist/main'), { recursive: true });
  // Where a path has Chinese characters, Node 22 on Windows crashes over `cpSync` of a whole folder.
  const template = join(import.meta.dirname, 'app');
  for (const name of readdirSync(template)) copyFileSync(join(template, name), join(appDir, name));
  writeFileSync(
    join(appDir, 'dist/main/index.js'),
    `import * as electron from 'electron';\n(${core})(electron);`,
  );
  onTestFinished(() => rm(folder, { recursive: true, force: true, maxRetries: 5 }));
  return { appDir, userDataDir: join(folder, 'user-data') };
}

/** Starts an application from a process of its own, which a test can kill. */
export function startLauncher(core: Core) {
  const { appDir, userDataDir } = makeApp(core);
  const launch = join(standInDir, 'launch.js');
  const options = JSON.stringify({ appDir, userDataDir, debuggable: true });
  const script = `import { launchShell } from ${JSON.stringify(launch)}; launchShell(${options});`;
  const launcher = spawn(process.execPath, ['--input-type=module', '--eval', script]);
  onTestFinished(() => void launcher.kill('SIGKILL'));
  return { launcher, userDataDir };
}

export function startApp(
  core: Core,
  options: Pick<
    LaunchOptions,
    'userDataDir' | 'args' | 'trustedCertificates' | 'debuggable' | 'env'
  > = {},
): SmallApp {
  const app = makeApp(core);
  const userDataDir = options.userDataDir ?? app.userDataDir;
  let output = '';
  const shell = launchShell({
    debuggable: true,
    ...options,
    appDir: app.appDir,
    userDataDir,
    standInDir,
    onOutput: (text) => {
      output += text;
    },
  });
  const pages = new ShellPages(shell);
  onTestFinished(async () => {
    await pages.close();
    await shell.end();
  });

  const look = async (windowId: number): Promise<Page | undefined> => {
    const windows = await shell.ask('listWindows');
    const isLoaded = windows.some(({ id, url }) => id === windowId && url !== '');
    return isLoaded ? pages.find(windowId) : undefined;
  };

  const page = (windowId = 1): Promise<Page> =>
    vi.waitFor(async () => {
      const found = await look(windowId);
      if (!found) throw new Error(`No window ${windowId}. The application has written:\n${output}`);
      await found.waitForURL(({ protocol }) => protocol !== 'about:');
      return found;
    });
  return { shell, userDataDir, page, output: () => output };
}
