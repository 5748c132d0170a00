/*
 * Runs the real compiler over a tiny copy of the source tree to prove that the project settings
 * keep the areas apart. The test writes the sources into a temporary folder, adds the repository's
 * own settings and packages, and builds from there. It then compares the refused files with those
 * expected, and the folder's listing with the one from before.
 */
import { spawnSync } from 'node:child_process';
import {
  cpSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { expect, onTestFinished, test } from 'vitest';

const root = fileURLToPath(new URL('..', import.meta.url));

/**
 * The folders whose settings are copied. The build starts at the last one, `src`.
 */
const PROJECTS = ['src/shared', 'src/bridge', 'src/main', 'src/pages', 'stand-ins', 'src'];

/** A new area's test helper, which may use the local server, and two files that may not import so. */
const SOURCES = {
  'src/main/clock.ts': 'export const now = 1;',
  'src/bridge/index.ts': 'export const bridge = 1;',
  'stand-ins/server.ts': 'export const server = 1;',
  'src/pages/frame/testing/fake-core.ts': 'export const core = 1;',
  'src/pages/new-area/testing/person.ts': "export { server } from '../../../../stand-ins/server';",
  'src/pages/new-area/page.ts': "export { now } from '../../main/clock';",
  'src/shared/rule.ts': "export { now } from '../main/clock';",
};

test('the type check refuses imports from a wrong folder, and writes nothing beside the sources', () => {
  const folder = mkdtempSync(join(tmpdir(), 'type-check-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  for (const [path, text] of Object.entries(SOURCES)) {
    mkdirSync(dirname(join(folder, path)), { recursive: true });
    writeFileSync(join(folder, path), text);
  }
  for (const path of ['tsconfig.base.json', ...PROJECTS.map((name) => `${name}/tsconfig.json`)]) {
    cpSync(join(root, path), join(folder, path));
  }
  // A junction needs no special rights on Windows; other systems ignore the type.
  symlinkSync(join(root, 'node_modules'), join(folder, 'node_modules'), 'junction');
  const files = () =>
    ['src', 'stand-ins'].flatMap((name) =>
      readdirSync(join(folder, name), { recursive: true, encoding: 'utf8' }),
    );
  // Taken once all input is in place, so whatever is new afterwards comes from the compiler.
  const before = files();

  const compiler = join(root, 'node_modules/typescript/bin/tsc');
  const { stdout } = spawnSync(process.execPath, [compiler, '-b', 'src'], {
    cwd: folder,
    encoding: 'utf8',
  });

  // An error line such as "src/shared/rule.ts(1,21): error" yields the path before the bracket,
  // and the set merges several errors in one file.
  const refused = new Set([...stdout.matchAll(/^(\S+)\(/gm)].map(([, path]) => path));
  expect([...refused]).toEqual(['src/shared/rule.ts', 'src/pages/new-area/page.ts']);
  expect(files()).toEqual(before);
});
