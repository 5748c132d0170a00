import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, onTestFinished, test } from 'vitest';

const machine = pathToFileURL(join(import.meta.dirname, 'machine.mjs')).href;

/** A new Debian machine, on which nothing but this package manager is found. */
const START = `
  process.getuid = () => 0;
  const { installBrowser } = await import('${machine}');
  installBrowser();
  console.log('Building…');
`;

test.skipIf(process.platform === 'win32').each([
  [0, ['Building…']],
  [100, ['update: no connection', 'install: no such package']],
])('the package manager is heard only when it fails: code %i', (code, heard) => {
  const folder = mkdtempSync(join(tmpdir(), 'new-machine-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(
    join(folder, 'apt-get'),
    `#!/bin/sh
    case $1 in
      update) echo 'update: no connection' >&2 ;;
      install) echo 'install: no such package'; exit ${code} ;;
    esac`,
    { mode: 0o755 },
  );

  const { status, stdout, stderr } = spawnSync(
    process.execPath,
    ['--input-type=module', '--eval', START],
    { env: { PATH: folder }, encoding: 'utf8' },
  );

  const [first, ...rest] = `${stdout}${stderr}`.trim().split('\n');
  expect(first).toMatch(/^Installing chromium/);
  expect([status, rest]).toEqual([code, heard]);
});
