/*
 * Runs installBrowser in a child process on a pretended new machine and looks at which browser it
 * ends up with. The machine is a temporary folder that serves as the whole PATH, with shell
 * scripts for programs and a local server for downloads. newMachine returns a function that makes
 * one start, so a test can start the same machine twice and see what the first start left behind.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';
import { text } from 'node:stream/consumers';
import { pathToFileURL } from 'node:url';
import { strToU8, zipSync } from 'fflate';
import { expect, onTestFinished, test } from 'vitest';
import { findChromium } from '../stand-ins/shell/chromium/chromium';

const machine = pathToFileURL(join(import.meta.dirname, 'machine.mjs')).href;

/**
 * Succeeds and prints nothing: enough for a browser that is only looked up, and as fc-list it
 * means that no font was found.
 */
const PROGRAM = '#!/bin/sh\n';
/**
 * Under the name chromium-browser, the /snap/ in its text is what makes findBrowser pass it over.
 */
const SNAP = `${PROGRAM} exec /snap/bin/chromium "$@"`;

/** A talkative package manager, for a system that has these packages. */
const packages = (...names: string[]) => `${PROGRAM}
  [ "$1" = update ] && exit
  for name; do :; done
  case ' ${names.join(' ')} ' in
    *" $name "*) echo "unpacking $name"; /bin/cp -p "$0" "\${0%/*}/$name" ;;
    *) echo "no package $name" >&2; exit 100 ;;
  esac`;

/**
 * One archive answers every request, so it holds the programs of both downloads, the browser and
 * ffmpeg.
 */
const DOWNLOAD = zipSync({
  'chrome-linux64/chrome': strToU8(PROGRAM),
  'ffmpeg-linux': strToU8(''),
});

interface Machine {
  programs: Record<string, string>;
  isRoot?: boolean;
  isOffline?: boolean;
}

/** A machine on which nothing but these programs is found. */
async function newMachine({ programs, isRoot, isOffline }: Machine) {
  const folder = mkdtempSync(join(tmpdir(), 'new-machine-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // By default fc-list names a font for any pattern, so no fonts are missing; a test's own fc-list
  // replaces it.
  for (const [name, script] of Object.entries({ 'fc-list': `${PROGRAM} echo Song`, ...programs })) {
    writeFileSync(join(folder, name), script, { mode: 0o755 });
  }
  let downloads = 0;
  const server = createServer((_, response) => {
    downloads++;
    response.writeHead(isOffline ? 503 : 200, { 'content-length': DOWNLOAD.length }).end(DOWNLOAD);
  }).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  // Nothing else of this process's environment is handed on, so a browser or setting of the real
  // machine can't slip in. The fixed platform makes the fetch ask for the same build everywhere.
  const env = {
    PATH: folder,
    PLAYWRIGHT_BROWSERS_PATH: join(folder, 'fetched'),
    PLAYWRIGHT_DOWNLOAD_HOST: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    PLAYWRIGHT_HOST_PLATFORM_OVERRIDE: 'debian12-x64',
  };
  // getuid is replaced before installBrowser asks for it, so the root cases need no root. The last
  // line is printed only if installBrowser didn't end the process.
  const script = `
    process.getuid = () => ${isRoot ? 0 : 1000};
    const { installBrowser } = await import('${machine}');
    installBrowser();
    console.log('Opens', process.env.QUORVEL_CHROMIUM ?? '');`;

  return async () => {
    downloads = 0;
    const child = spawn(process.execPath, ['--input-type=module', '--eval', script], { env });
    // Both streams are read at once, as a full pipe that nobody reads would halt the child.
    const [said, complained] = await Promise.all([text(child.stdout), text(child.stderr)]);
    const [, named] = /^Opens (.*)/m.exec(said) ?? [];
    // Resolves the browser as the shell would, from PATH and the variable that was set. Without an
    // "Opens" line there is none.
    const browser =
      named === undefined
        ? undefined
        : relative(folder, findChromium({ PATH: folder, QUORVEL_CHROMIUM: named }, false));
    return { browser, downloads, heard: said + complained };
  };
}

/** Elsewhere a browser is found outside of PATH, too. */
const testOnLinux = test.runIf(process.platform === 'linux');

/**
 * The package manager's chatter may show only when an install fails.
 */
const QUIETLY = expect.not.stringContaining('unpacking');

testOnLinux.each<[string, Machine, unknown, unknown]>([
  [
    'its package',
    { isRoot: true, programs: { 'apt-get': packages('chromium') } },
    'chromium',
    QUIETLY,
  ],
  [
    'a fetched one, since a snap can’t reach the profiles',
    { programs: { 'apt-get': packages('chromium'), 'chromium-browser': SNAP } },
    expect.stringMatching(/^fetched.*chrome$/),
    QUIETLY,
  ],
  [
    'the one that is there, and says what else can’t be had',
    {
      isRoot: true,
      isOffline: true,
      programs: { 'apt-get': packages(), 'fc-list': PROGRAM, 'google-chrome': PROGRAM },
    },
    'google-chrome',
    expect.stringContaining('no package fonts-noto-cjk'),
  ],
])('a new machine shows windows with %s', async (_, machine, browser, heard) => {
  const start = await newMachine(machine);
  expect(await start()).toMatchObject({ browser, heard });
  // The second start finds the browser of the first, so it must not download again.
  expect(await start()).toMatchObject({ browser, heard, downloads: 0 });
});

testOnLinux('where no browser can be had, a start says why, and how to go on', async () => {
  const programs = { 'apt-get': packages() };
  const start = await newMachine({ isRoot: true, isOffline: true, programs });
  const { browser, downloads, heard } = await start();
  expect([browser, downloads > 0]).toEqual([undefined, true]);
  // The advice goes to stderr, which is appended after stdout, so it has to be the very end.
  expect(heard).toMatch(/no package chromium\n[\s\S]*name one in QUORVEL_CHROMIUM\.\n$/);
});
