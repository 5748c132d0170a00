/** What the application needs around it on a developer's machine: a shell, a server, its pages. */
import { spawn } from 'node:child_process';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { pathToFileURL } from 'node:url';
import { root } from './machine.mjs';

/** Plays the recorded interview in place of the native audio module. */
export const PLAYED_CAPTURE = join(root, '.cache/stand-ins/capture/index.cjs');

/** The system takes a program for a part of the terminal that has started it. */
export const TERMINAL_PERMISSION =
  'macOS asks whether this terminal, not Quorvel, may record the screen and the computer’s sound. ' +
  'Allow it in System Settings, Privacy & Security, Screen & System Audio Recording, ' +
  'and restart the terminal.';

const PAGES = { configFile: join(root, 'vite.config.ts'), logLevel: 'warn' };

export const importStandIn = (name) =>
  import(pathToFileURL(join(root, '.cache/stand-ins/shell', name)).href);

/**
 * The program of the real desktop shell, which fetches itself when it is asked for the first time.
 * The stand-in serves where there is none to be had, and on systems that the product isn't made for.
 */
export function findDesktopShell() {
  if (!['darwin', 'win32'].includes(process.platform)) return undefined;
  try {
    return createRequire(import.meta.url)('electron');
  } catch {
    console.warn('The desktop shell could not be fetched. A browser shows the windows instead.');
    return undefined;
  }
}

/**
 * Starts the local server, which ends with this process. Gives its address, a login, and what makes
 * pages trust its certificate: a file for the stand-in shell, a switch for the real one.
 */
export async function startServer(...options) {
  const server = join(root, '.cache/stand-ins/server/index.js');
  const child = spawn(process.execPath, [server, ...options], {
    cwd: root,
    // Where this process is killed, the server learns it from the last of these lines.
    stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
  });
  process.once('exit', () => child.kill());
  const lines = createInterface({ input: child.stdout })[Symbol.asyncIterator]();
  const { value: first } = await lines.next();
  // It has said why it didn't start.
  if (!first) process.exit(1);
  const { url, login, smsCode, caCertificate } = JSON.parse(first);
  // Its recognition providers speak TLS, as the real ones must. Only the application is told.
  process.env.NODE_EXTRA_CA_CERTS = caCertificate.path;
  // It plays the pages of the login providers, too.
  process.env.QUORVEL_PLAYED_SITES = new URL('/sites', url).href;
  child.stdout.resume();
  const trustSwitch = `--ignore-certificate-errors-spki-list=${caCertificate.spkiHash}`;
  return { url, login, smsCode, trustedCertificates: caCertificate.path, trustSwitch };
}

/**
 * Builds the pages and serves them where an unpackaged start looks for them. From their sources
 * every window would fetch hundreds of files, and on a busy machine the floating window would come
 * close to the time that the core gives it.
 */
export async function servePages() {
  const { build, preview } = await import('vite');
  // A folder of its own, since the tests empty theirs while the application may be running.
  const config = { ...PAGES, build: { outDir: join(root, '.cache/pages') } };
  await build(config);
  return preview(config).catch(stopWithoutPages);
}

/** For working on the pages: an edit shows at once, and React says what it finds wrong. */
export async function servePageSources() {
  const { createServer } = await import('vite');
  // Any build in this process has left "production" here, with which React does neither.
  process.env.NODE_ENV = 'development';
  return (await createServer(PAGES)).listen().catch(stopWithoutPages);
}

function stopWithoutPages(error) {
  console.error(
    `The pages can't be served: ${error.message}. Quit the application if it is running already, ` +
      'or choose another port in src/shared/deployment-settings.ts.',
  );
  process.exit(1);
}
