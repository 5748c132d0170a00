/** Brings a machine to the point where everything else can run. Built-in modules only. */
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import {
  accessSync,
  constants,
  existsSync,
  mkdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { createRequire } from 'node:module';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url));

/** Which lock file the installed packages belong to. */
const INSTALLED_MARK = join(root, 'node_modules', '.installed-lock');

/** Holds the process that installs just now. */
const INSTALLING = join(root, '.cache', 'installing');

const HEADLESS = 'chromium-headless-shell';

const BROWSERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

/** Installs the packages when they are missing or belong to another lock file. */
export function installPackages() {
  // The packages are loaded with `require`, which older runtimes can't do with modules.
  if (!process.features.require_module) {
    console.error(`Node 20.19, 22.12 or later is needed. This is ${process.version}.`);
    process.exit(1);
  }
  if (isInstalled()) return;
  waitForOthers();
  process.once('exit', () => rmSync(INSTALLING, { force: true }));
  if (!isInstalled()) {
    console.log('Installing packages…');
    run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error']);
    writeFileSync(INSTALLED_MARK, lockFile());
  }
  rmSync(INSTALLING, { force: true });
}

function isInstalled() {
  return existsSync(INSTALLED_MARK) && readFileSync(INSTALLED_MARK, 'utf8') === lockFile();
}

function lockFile() {
  return createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
}

/** Two installs into one folder at once leave it empty, so a second command waits for the first. */
function waitForOthers() {
  mkdirSync(dirname(INSTALLING), { recursive: true });
  for (;;) {
    try {
      writeFileSync(INSTALLING, String(process.pid), { flag: 'wx' });
      return;
    } catch (error) {
      if (error.code !== 'EEXIST') throw error;
    }
    if (!isRunning(INSTALLING)) rmSync(INSTALLING, { force: true });
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 300);
  }
}

function isRunning(pidFile) {
  try {
    process.kill(Number(readFileSync(pidFile, 'utf8')), 0);
    return true;
  } catch {
    return false;
  }
}

/** The stand-in shell shows its windows with a browser, which has to be able to write Chinese. */
export function installBrowser() {
  const canInstall = process.getuid?.() === 0 && onPath('apt-get');
  if (canInstall) installSystemPackages();
  const browser = findBrowser() ?? fetchBrowser(canInstall);
  // The stand-in shell looks on PATH alone, and would take a snap there.
  if (browser !== BROWSERS.map(onPath).find(Boolean)) process.env.QUORVEL_CHROMIUM = browser;
  if (!hasFont(':lang=zh')) {
    console.warn(
      'No Chinese font was found, so texts may show as boxes. ' +
        'This installs one: sudo apt-get install fonts-noto-cjk',
    );
  }
}

/** Not every system has all of these packages. */
function installSystemPackages() {
  const isThere = {
    chromium: findBrowser() || existsSync(fetchedBrowser()),
    // The same browser without the parts that draw windows: tests run in a third of the time.
    [HEADLESS]: process.env.QUORVEL_CHROMIUM || onPath(HEADLESS) || !isDebian(),
    'fonts-noto-cjk': hasFont(':lang=zh'),
    'fonts-noto-color-emoji': hasFont(':charset=1f3a4'),
  };
  const missing = Object.keys(isThere).filter((name) => !isThere[name]);
  if (missing.length === 0) return;
  console.log(`Installing ${missing.join(' and ')}…`);
  spawnSync('apt-get', ['update', '-qq'], { stdio: 'inherit' });
  // A new machine may be installing its updates just now.
  const install = 'apt-get install -y -qq --no-install-recommends -o DPkg::Lock::Timeout=120';
  for (const name of missing) quietly(`${install} ${name}`);
}

/** Ubuntu has no headless shell, and would look for it at each start. */
function isDebian() {
  const release = '/etc/os-release';
  return existsSync(release) && /^ID=debian$/m.test(readFileSync(release, 'utf8'));
}

/** Hundreds of lines, which matter only when it fails. */
function quietly(command) {
  run('/bin/sh', ['-c', `said=$(DEBIAN_FRONTEND=noninteractive ${command} 2>&1) || echo "$said"`]);
}

/** For whoever has no package of a browser, or may not install it. */
function fetchBrowser(canInstall) {
  const browser = fetchedBrowser();
  const fetcher = 'node_modules/playwright-core/cli.js';
  // Its libraries may be missing also where it was fetched before.
  if (canInstall && spawnSync(browser, ['--version']).status !== 0) {
    quietly(`'${process.execPath}' ${fetcher} install-deps chromium`);
  }
  // Leaves a browser that is there alone, unless its fetch was interrupted.
  spawnSync(process.execPath, [fetcher, 'install', '--no-shell', 'chromium'], {
    cwd: root,
    stdio: 'inherit',
  });
  if (existsSync(browser)) return browser;
  console.error(
    'No browser was found, and none could be installed. Install Chromium or Google Chrome ' +
      '(not the snap), or name one in QUORVEL_CHROMIUM.',
  );
  process.exit(1);
}

function fetchedBrowser() {
  return createRequire(import.meta.url)('playwright-core').chromium.executablePath();
}

export function findBrowser() {
  const chosen = process.env.QUORVEL_CHROMIUM;
  if (chosen) return chosen;
  const installed = [
    ...BROWSERS.map(onPath).filter((path) => path && !isSnap(path)),
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
    '/Applications/Chromium.app/Contents/MacOS/Chromium',
    'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
  ];
  return installed.find((path) => existsSync(path));
}

/** Ubuntu's own Chromium, which can't reach our profiles. A script of another name starts it. */
function isSnap(path) {
  return (
    path.includes('/snap/') ||
    (path.endsWith('/chromium-browser') && readFileSync(path, 'latin1').includes('/snap/'))
  );
}

function hasFont(pattern) {
  if (process.platform !== 'linux') return true;
  const list = spawnSync('fc-list', [pattern, 'family'], { encoding: 'utf8' });
  return list.status === 0 && list.stdout.trim() !== '';
}

function onPath(name) {
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    const path = join(folder, process.platform === 'win32' ? `${name}.exe` : name);
    try {
      accessSync(path, constants.X_OK);
      return path;
    } catch {
      // Not in this folder.
    }
  }
  return undefined;
}

/** Runs a command to its end and stops the script with the command's own code when it fails. */
export function run(command, args) {
  const shell = process.platform === 'win32' && ['npm', 'npx'].includes(command);
  const { status, error } = spawnSync(command, args, { cwd: root, stdio: 'inherit', shell });
  if (error) throw error;
  if (status !== 0) process.exit(status ?? 1);
}
