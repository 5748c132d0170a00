/**
 * Opens the application on this machine: installs what is missing, builds, starts a local server
 * unless `QUORVEL_API_BASE` names one, and ends everything again when the application quits.
 * What stands behind `npm start --` goes to the application.
 */
import { spawn } from 'node:child_process';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { pathToFileURL } from 'node:url';
import { buildCore, buildStandIns } from './build.mjs';
import { installBrowser, installPackages, root } from './machine.mjs';

const args = process.argv.slice(2);
// The self-test asks no server and shows no page, and their ports may be a running application's.
const showsPages = !args.includes('--stt-selftest');

installPackages();
const desktopShell = findDesktopShell();
if (!desktopShell && showsPages) installBrowser();
await Promise.all([buildCore(), buildStandIns()]);

if (showsPages && !process.env.QUORVEL_API_BASE) {
  // The local server understands the recorded interview alone; a real one gets the real sound.
  process.env.NATIVE_MODULE_PATH ??= join(root, '.cache/stand-ins/capture/index.cjs');
  await startServer();
}
const pages = showsPages ? await servePages() : undefined;
const code = await (desktopShell ? runDesktopShell(desktopShell, args) : runStandIn(args));
await pages?.close();
process.exit(code);

/**
 * The program of the real desktop shell, which fetches itself when it is asked for the first time.
 * The stand-in serves where there is none to be had, and on systems that the product isn't made for.
 */
function findDesktopShell() {
  if (!['darwin', 'win32'].includes(process.platform)) return undefined;
  try {
    return createRequire(import.meta.url)('electron');
  } catch {
    console.warn('The desktop shell could not be fetched. A browser shows the windows instead.');
    return undefined;
  }
}

/** Starts the local server and says how to reach it and how to sign in. */
async function startServer() {
  const child = spawn(process.execPath, [join(root, '.cache/stand-ins/server/index.js')], {
    cwd: root,
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  process.once('exit', () => child.kill());
  const lines = createInterface({ input: child.stdout })[Symbol.asyncIterator]();
  const { value: first } = await lines.next();
  if (!first) {
    console.error('The local server did not start. Is another one running?');
    process.exit(1);
  }
  const { url, login, smsCode, caCertificate } = JSON.parse(first);
  // Its recognition providers speak TLS, as the real ones must. Only the application is told.
  process.env.NODE_EXTRA_CA_CERTS = caCertificate.path;
  console.log(`\nServer    ${url}\nSign in   ${login.phone}, password ${login.password}`);
  console.log(`          or with the code ${smsCode}\n`);
  child.stdout.resume();
}

async function servePages() {
  const { createServer } = await import('vite');
  const pages = await createServer({ configFile: join(root, 'vite.config.ts'), logLevel: 'warn' });
  try {
    return await pages.listen();
  } catch (error) {
    console.error(`The pages can't be served: ${error.message}`);
    process.exit(1);
  }
}

function runDesktopShell(program, args) {
  const child = spawn(program, [root, ...args], { stdio: 'inherit' });
  whenAskedToEnd(() => child.kill());
  return new Promise((resolve) => child.once('exit', (code) => resolve(code ?? 1)));
}

async function runStandIn(args) {
  const built = (name) => import(pathToFileURL(join(root, '.cache/stand-ins/shell', name)).href);
  const { launchShell } = await built('launch.js');
  const { hasDisplay, startViewer } = await built('viewer.js');
  const shell = launchShell({
    appDir: root,
    args,
    onOutput: (text) => process.stdout.write(text),
  });
  whenAskedToEnd(() => shell.terminate());
  if (!hasDisplay(process.env, process.platform) && !args.includes('--stt-selftest')) {
    const { url } = await startViewer(shell, Number(process.env.QUORVEL_VIEWER_PORT ?? 0));
    console.log(
      `Windows   ${url}\n          This machine has no display: open that in a browser.\n`,
    );
  }
  return shell.exited;
}

/** The application quits in its own order, and this script waits for it. */
function whenAskedToEnd(quit) {
  process.once('SIGINT', quit);
  process.once('SIGTERM', quit);
}
