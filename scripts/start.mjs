/**
 * Opens the application on this machine: installs what is missing, builds, starts a local server
 * unless `QUORVEL_API_BASE` names one, and ends everything again when the application quits.
 * With `--sources` the pages are served unbuilt; all else behind `npm start --` goes to the
 * application.
 */
import { buildCore, buildStandIns, importSource } from './build.mjs';
import { installBrowser, installPackages, root } from './machine.mjs';
import {
  findDesktopShell,
  importStandIn,
  PLAYED_CAPTURE,
  servePageSources,
  servePages,
  startServer,
  TERMINAL_PERMISSION,
} from './surroundings.mjs';

const fromSources = process.argv.includes('--sources');
const args = process.argv.slice(2).filter((arg) => arg !== '--sources');
// The self-test asks no server and shows no page, and their ports may be a running application's.
const showsPages = !args.includes('--stt-selftest');

installPackages();
const desktopShell = findDesktopShell();
if (!desktopShell && showsPages) installBrowser();
console.log('Building…');
await Promise.all([buildCore(), buildStandIns()]);
const pages = showsPages ? await (fromSources ? servePageSources() : servePages()) : undefined;
let server;

if (showsPages && !process.env.QUORVEL_API_BASE) {
  // The local server understands the recorded interview alone; a real one gets the real sound.
  process.env.NATIVE_MODULE_PATH ??= PLAYED_CAPTURE;
  server = await startServer();
  const { url, login, smsCode } = server;
  console.log(`
Server    ${url}
          It forgets what you added when the application quits.
Sign in   ${login.phone}, password ${login.password}
          Or press 获取验证码 first, and enter the code ${smsCode}.
          Any other mobile number, with that code, begins an empty account.
Sound     Recordings play in place of your microphone and the computer's sound.
          They answer the first five questions of a usual practice. Type the others.
`);
}
if (desktopShell && showsPages && process.platform === 'darwin') console.log(TERMINAL_PERMISSION);
const code = await (desktopShell ? runRealShell(desktopShell, args) : runStandIn(args));
await pages?.close();
process.exit(code);

async function runRealShell(program, args) {
  const { runDesktopShell } = await importSource('scripts/desktop-shell.ts');
  // On Windows the shell refuses to start with a switch behind a link.
  const trust = server ? [server.trustSwitch] : [];
  const shell = runDesktopShell(program, [root, ...trust, ...args]);
  whenAskedToEnd(() => shell.terminate());
  return shell.exited;
}

async function runStandIn(args) {
  const { launchShell } = await importStandIn('launch.js');
  const { hasDisplay, startViewer } = await importStandIn('viewer.js');
  const shell = launchShell({
    appDir: root,
    args,
    trustedCertificates: server?.trustedCertificates,
    onOutput: (text) => process.stdout.write(text),
  });
  whenAskedToEnd(() => shell.terminate());
  if (!hasDisplay(process.env, process.platform) && showsPages) {
    const url = await startViewer(shell, Number(process.env.QUORVEL_VIEWER_PORT ?? 0));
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
