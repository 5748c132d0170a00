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
  const missing = [];
  const browser = findBrowser();
  if (!browser) missing.push('chromium');
  // The stand-in shell looks on PATH alone, and macOS and Windows keep no browser there.
  else if (!BROWSERS.some((name) => onPath(name))) process.env.QUORVEL_CHROMIUM = browser;
  // The same browser without the parts that draw windows: tests run in a third of the time.
  const canInstall = process.getuid?.() === 0 && onPath('apt-get');
  if (canInstall && !onPath(HEADLESS)) missing.push(HEADLESS);
  if (!hasFont(':lang=zh')) missing.push('fonts-noto-cjk');
  if (canInstall && !hasFont(':charset=1f3a4')) missing.push('fonts-noto-color-emoji');
  if (missing.length === 0) return;

  if (canInstall) {
    console.log(`Installing ${missing.join(' and ')}…`);
    installSystemPackages(missing);
    return;
  }
  if (!browser) {
    console.error(`Chromium is missing. ${howToInstall(missing)}`);
    process.exit(1);
  }
  console.warn(`No Chinese font was found, so texts may show as boxes. ${howToInstall(missing)}`);
}

/** Hundreds of lines, which matter only when it fails. Then its cause may stand in the first ones. */
function installSystemPackages(names) {
  const install = 'apt-get install -y -qq --no-install-recommends';
  const { status, stdout, error } = spawnSync(
    '/bin/sh',
    ['-c', `exec 2>&1; apt-get update -qq && ${install} ${names.join(' ')}`],
    {
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
      encoding: 'utf8',
      maxBuffer: Number.POSITIVE_INFINITY,
    },
  );
  if (error) throw error;
  if (status === 0) return;
  console.error(stdout);
  process.exit(status ?? 1);
}

export function findBrowser() {
  const chosen = process.env.QUORVEL_CHROMIUM;
  if (chosen) return chosen;
  for (const name of BROWSERS) {
    const path = onPath(name);
    if (path) return path;
  }
  const installed = [
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
    '/Applications/Chromium.app/Contents/MacOS/Chromium',
    'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
  ];
  return installed.find((path) => existsSync(path));
}

function hasFont(pattern) {
  if (process.platform !== 'linux') return true;
  const list = spawnSync('fc-list', [pattern, 'family'], { encoding: 'utf8' });
  return list.status === 0 && list.stdout.trim() !== '';
}

function howToInstall(packages) {
  if (process.platform === 'darwin') return 'This installs it: brew install --cask chromium';
  if (process.platform === 'win32') return 'This installs it: winget install Google.Chrome';
  return `This installs it: sudo apt-get install ${packages.join(' ')}`;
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
