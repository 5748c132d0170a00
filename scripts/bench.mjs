/**
 * Measures what has to stay fast, and prints each figure beside its aim.
 *
 *   npm run bench               all of them
 *   npm run bench -- hearing    those with that name
 */
import { join } from 'node:path';
import { buildCore, buildPages, buildScript, buildStandIns } from './build.mjs';
import { installBrowser, installPackages, root, run } from './machine.mjs';

// Built as the core is, since loaders of sources slow loops down; and beside the recordings.
const outDir = '.cache/stand-ins/bench';

const wanted = process.argv.slice(2);

installPackages();
await Promise.all([buildCore(), buildStandIns()]);
await buildScript({ entry: 'scripts/bench/index.ts', outDir, format: 'es', fileName: 'index.js' });
run(process.execPath, [join(root, outDir, 'index.js'), ...wanted]);

// This one uses the whole application, and starts it as the tests of the whole do.
if (wanted.length === 0 || wanted.includes('floating')) {
  installBrowser();
  await buildPages();
  const { runnerImport } = await import('vite');
  await runnerImport(join(root, 'e2e/floating-bench.ts'), { root, configFile: false });
}
